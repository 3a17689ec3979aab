/** `radio`, which turns elements into a group of radio buttons, or a single element into a switch */
import { plugin, q } from "../q/index.ts";

export interface RadioOptions {
  /** The class of selected elements; "checked" by default */
  selectedClass?: string;
  /** Allows several selected elements. */
  toggle?: boolean;
  /** A selector for the ancestor that contains the group */
  toggleParent?: string;
  /**
   * A selector: inside a matching element, the selected element can be replaced but not deselected. By default, this is
   * the group.
   */
  keepWithin?: string;
  /** Called with the element as `this`. The argument is its attribute "value", or its new state if it has none. */
  changed?(this: HTMLElement, value: string | boolean): unknown;
}

declare module "../q/index.ts" {
  interface QChain<Entry> {
    /** Without a state, clicks select or deselect the elements. With a state, sets it now. */
    radio(options?: RadioOptions, state?: boolean): this;
  }
}

const GROUP = ".radioGroup";

/** The callbacks for changes. An element that has an entry is already bound. */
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
