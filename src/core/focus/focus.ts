/** The keyboard focus: where it is, whether it is visible, and that it stays in the topmost dialog. */
import { q } from "../q/index.ts";
import { toggleCheckboxOnEnter } from "./checkbox-enter.ts";
import { installFocusMarks, type SmartFocusOptions } from "./focus-marks.ts";
import { keepFocusInModal, trapTabKey } from "./focus-trap.ts";
import { trackKeyboardModality } from "./keyboard-modality.ts";

export { closeModal } from "./close-modal.ts";
export { topmostModal } from "./focus-trap.ts";
export { focusedElement } from "./focused-element.ts";
export { bindPageControls } from "./page-controls.ts";

declare global {
  interface Window {
    /** `smartFocus` of `q`, for code that can't import it */
    smartFocus?: typeof smartFocus;
  }
}

/** Focuses and marks an element, or the first one that a selector finds. */
function smartFocus(target: string | HTMLElement | ReturnType<typeof q>, options?: SmartFocusOptions): void {
  (typeof target === "string" ? q().find(target) : q(target as HTMLElement)).smartFocus(options);
}

const focus = (element: HTMLElement) => void q(element).smartFocus();

let installed = false;

/** Starts tracking the focus for the lifetime of the page. */
export function installFocus(): void {
  if (installed) return;
  installed = true;
  installFocusMarks();
  window.smartFocus = smartFocus;
  trackKeyboardModality();
  window.addEventListener("keydown", (event) => toggleCheckboxOnEnter(event) || trapTabKey(event, focus), true);
  window.addEventListener("keyup", toggleCheckboxOnEnter, true);
  // Firefox also reports the document when the user returns to the page.
  window.addEventListener("focus", (event) => event.target instanceof Element && keepFocusInModal(event, focus), true);
}
