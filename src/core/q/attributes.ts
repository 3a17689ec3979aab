/** Members for the classes, attributes and values of elements */
import { entriesOf } from "./chain.ts";
import type { QChain } from "./index.ts";
import { alwaysQueued, defineMembers, queuedWithArgument } from "./plugin.ts";

/** A value for an attribute or a field, where it is stored as text */
type Value = string | number | boolean;

declare module "./index.ts" {
  interface QChain<Entry> {
    /**
     * Whether every entry has all classes of one of the alternatives, such as "open loaded|pinned". False for an empty
     * chain.
     */
    hasClass(classes: string): boolean;
    /** Adds classes, separated by spaces; with `remove`, removes them. */
    addClass(classes: string, remove?: boolean): this;
    /** Removes classes. */
    removeClass(classes: string): this;
    /**
     * Adds the classes if `on` is true, removes them if it is false. Without `on`, removes them if every entry has all
     * of them.
     */
    toggleClass(classes: string, on?: boolean): this;
    /** Sets an attribute of every entry. */
    attr(name: string, value: Value): this;
    /** The first entry's attribute: null if it isn't set, undefined if the chain is empty */
    attr(name: string): string | null | undefined;
    /** Removes an attribute from every entry. */
    removeAttr(name: string): this;
    /** Sets the value of the first entry. */
    val(value: Value): this;
    /** The value of the first entry. */
    val(): string | undefined;
    /** Whether every entry is checked; null for an empty chain. */
    checked(): boolean | null;
    /** Checks or unchecks every entry. */
    checked(value: boolean): void;
  }
}

function namesIn(classes: string): string[] {
  return classes.split(" ").filter(Boolean);
}

/** The result of `hasClass` for a list of entries */
export function hasClasses(entries: readonly unknown[], classes: string): boolean {
  const hasAll = (names: string[]) =>
    entries.every((entry) => entry instanceof Element && names.every((name) => entry.classList.contains(name)));
  return entries.length > 0 && classes.split("|").some((alternative) => hasAll(namesIn(alternative)));
}

function setClasses(chain: QChain, classes: string, on: boolean): QChain {
  const names = namesIn(classes);
  for (let index = 0; index < chain.length; index++) {
    const { classList } = chain[index]!;
    if (on) classList.add(...names);
    else classList.remove(...names);
  }
  return chain;
}

defineMembers({
  hasClass(classes) {
    return hasClasses(entriesOf(this), classes);
  },
  checked(value?: boolean) {
    const boxes = entriesOf(this) as HTMLInputElement[];
    if (value === undefined) return boxes.length ? boxes.every((box) => box.checked) : null;
    for (const box of boxes) box.checked = value;
    return undefined;
  },
});

defineMembers(
  {
    addClass(classes, remove) {
      return setClasses(this, classes, !remove);
    },
    removeClass(classes) {
      return setClasses(this, classes, false);
    },
    toggleClass(classes, on) {
      return setClasses(this, classes, on ?? !hasClasses(entriesOf(this), namesIn(classes).join(" ")));
    },
    removeAttr(name) {
      for (const entry of entriesOf(this)) entry.removeAttribute(name);
      return this;
    },
  },
  alwaysQueued,
);

defineMembers(
  {
    attr(name: string, value?: Value) {
      if (value === undefined) return this[0]?.getAttribute(name);
      for (const entry of entriesOf(this)) entry.setAttribute(name, String(value));
      return this;
    },
  },
  queuedWithArgument(1),
);

defineMembers(
  {
    val(value?: Value) {
      const field = this[0] as HTMLInputElement | undefined;
      if (value === undefined) return field?.value;
      if (field) field.value = String(value);
      return this;
    },
  },
  queuedWithArgument(0),
);
