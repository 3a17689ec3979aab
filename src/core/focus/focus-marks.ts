/**
 * Marks the element that has the page's focus, by classes that the styles draw: "focus", "focus-visible" where people
 * are to see it, and "last-focus" on the element that had it before. A wrapper of the class "captureHolder" carries the
 * marks in place of the field in it.
 */
import { plugin, q } from "../q/index.ts";
import { isKeyboardFocusVisible, setKeyboardFocusVisible } from "./keyboard-modality.ts";

export interface SmartFocusOptions extends FocusOptions {
  /** Show people where the focus is, as if they had moved it by a key. */
  keyboard?: boolean;
}

declare module "../q/index.ts" {
  interface QChain<Entry> {
    /** Lets every element carry the marks when it gets the focus. */
    captureFocus(): this;
    /** Ends that. */
    uncaptureFocus(): void;
    /** Gives the focus to every element, so that the last one has it, and marks it. */
    smartFocus(options?: SmartFocusOptions): this;
  }
}

const EVENTS = "focus.captureFocus click.captureFocus";

/**
 * Marks an element that has got the focus. One that had it already stays beside the one that had it before. Nothing of this
 * may wait in the queue of an element, so it is done without chains.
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
