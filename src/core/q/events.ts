/**
 * Members for binding, unbinding and triggering events. Handlers listen in the capture phase, so those of ancestors run
 * first. Names can have a namespace, as in "click.menu". For each name, a node remembers one handler, which `unbind`
 * removes.
 */
import { entriesOf, isObject } from "./chain.ts";
import type { QChain } from "./index.ts";
import { alwaysQueued, defineMembers } from "./plugin.ts";

type EventOfType<Type extends string> = Type extends keyof HTMLElementEventMap
  ? HTMLElementEventMap[Type]
  : Type extends keyof WindowEventMap
    ? WindowEventMap[Type]
    : Event;

/** The event types for a list of names: `MouseEvent | KeyboardEvent` for "click keydown.menu" */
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

/** A member for each of these events. With a handler, it binds it; without, it triggers the event. */
type ShortcutMembers<Entry> = { [Name in Shortcut]: (handler?: Handler<Entry, Name>) => QChain<Entry> };

declare module "./index.ts" {
  interface QChain<Entry> extends ShortcutMembers<Entry> {
    /** Binds a handler to events, whose names are separated by spaces. Its return value is ignored. */
    on<Names extends string>(names: Names, handler: Handler<Entry, Names>): this;
    /** The same as `on`. */
    bind<Names extends string>(names: Names, handler: Handler<Entry, Names>): this;
    /** Removes the handlers of these names. A name without a namespace removes all handlers of its type. */
    unbind(names: string): this;
    /** Triggers an event of this type, or the given event, on every entry. It bubbles and can't be canceled. */
    trigger(type: string, event?: Event): this;
  }
}

/** Events for which elements have a method of the same name */
const OPERATIONS: ReadonlySet<Shortcut> = new Set(["focus", "blur", "select", "click"]);

interface Binding {
  type: string;
  /** The namespace, or "" */
  space: string;
  listener: EventListener;
}

const bindings = new WeakMap<object, Binding[]>();

/** Splits names into type and namespace. Anything after a second dot is ignored. */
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
    // The same handler may still be bound under another namespace.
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
  alwaysQueued,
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
