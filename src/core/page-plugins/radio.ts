/** `radio`, which makes a choice of elements, or a switch of a single one. */
import { plugin, q } from "../q/index.ts";

export interface RadioOptions {
  /** The class of what is chosen; "checked" unless given. */
  selectedClass?: string;
  /** Leave the others chosen. */
  toggle?: boolean;
  /** Finds the group around an element. */
  toggleParent?: string;
  /** What is chosen in such an element can't be given up, only exchanged; the group unless given. */
  keepWithin?: string;
  /** Called with the element as `this` and its attribute "value", or else its new state. */
  changed?(this: HTMLElement, value: string | boolean): unknown;
}

declare module "../q/index.ts" {
  interface QChain<Entry> {
    /** Without a state, lets a click choose an element or give it up; with one, does so itself. */
    radio(options?: RadioOptions, state?: boolean): this;
  }
}

const GROUP = ".radioGroup";

/** What is called when an element changes; an element is bound once it has an entry. */
const callbacks = new WeakMap<HTMLElement, RadioOptions["changed"]>();

/** Adds `radio` to chains. */
export function installRadio(): void {
  plugin("radio", function (options = {}, state) {
    const { selectedClass = "checked", toggle, toggleParent = GROUP, keepWithin = toggleParent } = options;
    this.each((_index, element) => {
      const isSelected = element.classList.contains(selectedClass);
      if (state === undefined) {
        if (callbacks.has(element)) return;
        callbacks.set(element, options.changed);
        q(element).bind("click", (event) => {
          event.preventDefault();
          event.stopPropagation();
          q(element).radio(options, !element.classList.contains(selectedClass));
        });
        return;
      }
      if (state === isSelected || (!state && element.closest(keepWithin))) return;
      const others = toggle || !state ? [] : element.closest(toggleParent)?.querySelectorAll(`.${selectedClass}`);
      for (const other of others ?? []) other.classList.remove(selectedClass);
      q(element).toggleClass(selectedClass, state).trigger("toggled");
      callbacks.get(element)?.call(element, element.getAttribute("value") ?? state);
    });
    return this;
  });
}
