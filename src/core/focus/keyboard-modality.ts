/**
 * Whether the keyboard focus is visible: from when it is moved with a key until the pointer is used. Styles use the
 * class "keyboard-focus-visible" of the root element.
 */
import { focusedElement } from "./focused-element.ts";
import { NAVIGATION_KEYS } from "./navigation-keys.ts";

const NOT_TYPED_IN = ["button", "submit", "reset", "image", "file", "color", "checkbox", "radio", "range"];

let isVisible = false;

export function isKeyboardFocusVisible(): boolean {
  return isVisible;
}

/** Shows or hides the focus. */
export function setKeyboardFocusVisible(visible: boolean): void {
  isVisible = visible;
  document.documentElement.classList.toggle("keyboard-focus-visible", visible);
  if (visible) return;
  for (const element of document.querySelectorAll(".focus-visible")) element.classList.remove("focus-visible");
}

/** Whether keys that usually move the focus move the caret in this element */
export function takesText(element: Element | undefined): boolean {
  if (element instanceof HTMLInputElement) return !NOT_TYPED_IN.includes(element.type);
  return element instanceof HTMLTextAreaElement || (element instanceof HTMLElement && element.isContentEditable);
}

/** Tracks keys and pointer for the lifetime of the page. */
export function trackKeyboardModality(): void {
  /**
   * The element that was focused when a key was pressed that may move the focus. If the focus moves in the same task,
   * the key has moved it.
   */
  let pending: Element | undefined;
  let timer: number | undefined;
  const forget = () => {
    clearTimeout(timer);
    pending = undefined;
  };
  const followKey = ({ altKey, ctrlKey, isComposing, key, metaKey }: KeyboardEvent) => {
    forget();
    if (isComposing || ctrlKey || altKey || metaKey) return;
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
  // Buttons are activated when the space bar is released.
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
