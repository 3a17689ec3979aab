/**
 * Members that bind, unbind and fire events. Handlers listen in the capture phase, so an ancestor's run first. Names may
 * carry a namespace, "click.menu": a node remembers one handler for each name, which is the one that `unbind` takes off.
 */
import { entriesOf, isObject } from "./chain.ts";
import type { QChain } from "./index.ts";
import { defineMembers, inTurn } from "./plugin.ts";

type EventOfType<Type extends string> = Type extends keyof HTMLElementEventMap
  ? HTMLElementEventMap[Type]
  : Type extends keyof WindowEventMap
    ? WindowEventMap[Type]
    : Event;

/** The events of a text of names: `MouseEvent | KeyboardEvent` for "click keydown.menu". */
export type EventOf<Names extends string> = string extends Names
  ? Event
  : Names extends `${infer Name} ${infer Others}`
    ? EventOf<Name> | EventOf<Others>
    : Names extends `${infer Type}.${string}`
      ? EventOfType<Type>
      : EventOfType<Names>;

type Handler<Entry, Names extends string> = (this: Entry, event: EventOf<Names>) => unknown;

const SHORTCUTS = [
  "submit",
  "click",
  "dblclick",
  "contextmenu",
  "mousedown",
  "mouseup",
  "mousemove",
  "mouseover",
  "mouseout",
  "mouseenter",
  "mouseleave",
  "wheel",
  "pointerdown",
  "pointermove",
  "pointerup",
  "touchstart",
  "touchmove",
  "touchend",
  "touchcancel",
  "keydown",
  "keypress",
  "keyup",
  "input",
  "change",
  "select",
  "focus",
  "blur",
  "focusin",
  "focusout",
  "scroll",
  "resize",
  "load",
] as const;

type Shortcut = (typeof SHORTCUTS)[number];

/** For each of these events a member that binds a handler; without one, it fires the event. */
type ShortcutMembers<Entry> = { [Name in Shortcut]: (handler?: Handler<Entry, Name>) => QChain<Entry> };

declare module "./index.ts" {
  interface QChain<Entry> extends ShortcutMembers<Entry> {
    /** Binds a handler to events, their names separated by blanks. What the handler gives has no effect on the event. */
    on<Names extends string>(names: Names, handler: Handler<Entry, Names>): this;
    /** The same as `on`. */
    bind<Names extends string>(names: Names, handler: Handler<Entry, Names>): this;
    /** Takes off the handlers of these names; a name without a namespace stands for all of its type. */
    unbind(names: string): this;
    /** Fires an event of a type, or the given one, on every entry. It bubbles and can't be cancelled. */
    trigger(type: string, event?: Event): this;
  }
}

/** The events that a node has an operation for. */
const OPERATIONS: ReadonlySet<Shortcut> = new Set(["focus", "blur", "select", "click"]);

interface Binding {
  type: string;
  /** "" without a namespace. */
  space: string;
  listener: EventListener;
}

const bindings = new WeakMap<object, Binding[]>();

/** Type and namespace of every name; what follows a second point doesn't count. */
function namesIn(names: string): string[][] {
  return names
    .split(" ")
    .filter(Boolean)
    .map((name) => name.split("."));
}

function bind(this: QChain, names: string, handler: (event: never) => unknown): QChain {
  const bound = namesIn(names);
  for (const entry of entriesOf(this)) {
    if (!isObject(entry)) continue;
    const listener = (event: Event) => handler.call(entry, event as never);
    const known = bindings.get(entry) ?? [];
    if (!known.length) bindings.set(entry, known);
    for (const [type = "", space = ""] of bound) {
      entry.addEventListener(type, listener, true);
      const earlier = known.find((binding) => binding.type === type && binding.space === space);
      if (earlier) earlier.listener = listener;
      else known.push({ type, space, listener });
    }
  }
  return this;
}

function unbind(entry: HTMLElement, type: string, space: string): void {
  const bound = bindings.get(entry);
  if (!bound) return;
  const isMeant = (binding: Binding) => binding.type === type && (!space || binding.space === space);
  const others = bound.filter((binding) => !isMeant(binding));
  bindings.set(entry, others);
  for (const { listener } of bound.filter(isMeant)) {
    // One call may have bound it under several namespaces.
    const isNeeded = others.some((binding) => binding.type === type && binding.listener === listener);
    if (!isNeeded) entry.removeEventListener(type, listener, true);
  }
}

defineMembers(
  {
    on: bind,
    bind,
    unbind(names) {
      for (const [type = "", space = ""] of namesIn(names)) {
        for (const entry of entriesOf(this)) unbind(entry, type, space);
      }
      return this;
    },
    trigger(type, event = new Event(type, { bubbles: true })) {
      for (const entry of entriesOf(this)) entry.dispatchEvent(event);
      return this;
    },
  },
  inTurn,
);

function shortcut(name: Shortcut) {
  return function (this: QChain, handler?: Handler<HTMLElement, Shortcut>): QChain {
    if (handler) return this.bind(name, handler as Handler<HTMLElement, typeof name>);
    if (!OPERATIONS.has(name)) return this.trigger(name);
    (this[0] as unknown as Record<Shortcut, () => void> | undefined)?.[name]();
    return this;
  };
}

defineMembers(Object.fromEntries(SHORTCUTS.map((name) => [name, shortcut(name)])));
