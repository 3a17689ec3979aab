/**
 * Marks the focused element with classes that are used in styles: "focus", "focus-visible" if the focus should be
 * visible, and "last-focus" on the element that was focused before. If a field is in an element with the class
 * "captureHolder", that element is marked instead.
 */
import { plugin, q } from "../q/index.ts";
import { isKeyboardFocusVisible, setKeyboardFocusVisible } from "./keyboard-modality.ts";

export interface SmartFocusOptions extends FocusOptions {
  /** Shows the focus as if it had been moved with a key. */
  keyboard?: boolean;
}

declare module "../q/index.ts" {
  interface QChain<Entry> {
    /** Marks every element of the chain when it receives the focus. */
    captureFocus(): this;
    /** Undoes `captureFocus`. */
    uncaptureFocus(): void;
    /** Focuses the elements one after the other, so that the last one keeps the focus, and marks it. */
    smartFocus(options?: SmartFocusOptions): this;
  }
}

const EVENTS = "focus.captureFocus click.captureFocus";

/**
 * Marks a newly focused element. If it was marked already, "last-focus" stays where it is. This doesn't use chains,
 * because it must not wait in an element's queue.
 */
function mark(element: HTMLElement): void {
  const { classList } = element.closest(".captureHolder") ?? element;
  if (!classList.contains("focus")) {
    for (const earlier of document.querySelectorAll(".last-focus")) earlier.classList.remove("last-focus");
    for (const last of document.querySelectorAll(".focus")) {
      last.classList.add("last-focus");
      last.classList.remove("focus", "focus-visible");
    }
  }
  classList.add("focus");
  classList.toggle("focus-visible", isKeyboardFocusVisible());
}

function followFocus(this: HTMLElement, event: Event): void {
  if (this.classList.contains("blockFocus")) event.preventDefault();
  mark(this);
}

/** Adds the members that mark the focus to chains. */
export function installFocusMarks(): void {
  plugin("captureFocus", function () {
    this.each((_index, element) => {
      if ((element as HTMLInputElement).value) element.closest(".captureHolder")?.classList.add("hasData");
      const events = element.classList.contains("blockFocus") ? "focus.captureFocus" : EVENTS;
      q(element).addClass("captureFocus").unbind(EVENTS).bind(events, followFocus);
    });
    return this;
  });

  plugin("uncaptureFocus", function () {
    this.removeClass("captureFocus focus-visible").unbind(EVENTS);
  });

  plugin("smartFocus", function (options) {
    if (options?.keyboard) setKeyboardFocusVisible(true);
    this.each((_index, element) => {
      element.focus(options);
      mark(element);
    });
    return this;
  });
}
