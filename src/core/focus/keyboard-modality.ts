/**
 * Whether people see where the keyboard's focus is: from the moment that they move it by a key until they touch the
 * pointer. The class "keyboard-focus-visible" on the root element tells the styles.
 */

import { focusedElement } from "./focused-element.ts";
import { NAVIGATION_KEYS } from "./navigation-keys.ts";

const NOT_TYPED_IN = ["button", "submit", "reset", "image", "file", "color", "checkbox", "radio", "range"];

let isVisible = false;

export function isKeyboardFocusVisible(): boolean {
  return isVisible;
}

/** Shows or hides where the focus is. */
export function setKeyboardFocusVisible(visible: boolean): void {
  isVisible = visible;
  document.documentElement.classList.toggle("keyboard-focus-visible", visible);
  if (visible) return;
  for (const element of document.querySelectorAll(".focus-visible")) element.classList.remove("focus-visible");
}

/** Whether keys that move the focus elsewhere move the caret in this element. */
export function takesText(element: Element | undefined): boolean {
  if (element instanceof HTMLInputElement) return !NOT_TYPED_IN.includes(element.type);
  return element instanceof HTMLTextAreaElement || (element instanceof HTMLElement && element.isContentEditable);
}

/** Follows keys and pointer for the life of the page. */
export function trackKeyboardModality(): void {
  /** Had the focus when a key was pressed that may move it on: a move in the same turn is the key's doing. */
  let pending: Element | undefined;
  let timer: number | undefined;
  const forget = () => {
    clearTimeout(timer);
    pending = undefined;
  };
  const followKey = ({ altKey, ctrlKey, isComposing, key, keyCode, metaKey }: KeyboardEvent) => {
    forget();
    // 229 stands for every key that an input method takes.
    if (isComposing || keyCode === 229 || ctrlKey || altKey || metaKey) return;
    const focused = focusedElement();
    const navigates = NAVIGATION_KEYS.has(key);
    if (key === "Tab" || (navigates && !takesText(focused))) setKeyboardFocusVisible(true);
    else if (navigates || key === "Enter" || key === " ") {
      pending = focused;
      timer = window.setTimeout(forget);
    }
  };
  const followPointer = () => {
    forget();
    setKeyboardFocusVisible(false);
  };

  window.addEventListener("keydown", followKey, true);
  // Buttons act when the space bar is released.
  window.addEventListener("keyup", (event) => event.key === " " && followKey(event), true);
  window.addEventListener(
    "focus",
    (event) => {
      if (event.target === window || !pending || event.composedPath()[0] === pending) return;
      forget();
      setKeyboardFocusVisible(true);
    },
    true,
  );
  window.addEventListener("compositionstart", forget, true);
  for (const type of ["pointerdown", "mousedown", "touchstart"]) {
    window.addEventListener(type, followPointer, { capture: true, passive: true });
  }
}
