/** Draws a shortcut on its button as a series of keys, or a text instead. */
import "./shortcut-keys.css";
import { makeElement } from "./make-element.ts";

/** A key with its translated name */
export function makeKeyCap(name: string): HTMLElement {
  return makeElement("kbd", "keyCap", name);
}

/** `keys` are the displayed names. If there are none, `text` is shown. */
export function drawKeys(button: HTMLElement, keys: readonly string[], text: string): void {
  button.replaceChildren(...(keys.length ? keys.map(makeKeyCap) : [text]));
}
