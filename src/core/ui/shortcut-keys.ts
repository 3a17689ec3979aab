/** Draws a shortcut on its button as the keys that people press, or what the button says in their place. */
import "./shortcut-keys.css";
import { makeElement } from "./make-element.ts";

/** A key with its name, a translated text. */
export function makeKeyCap(name: string): HTMLElement {
  return makeElement("kbd", "keyCap", name);
}

/** `keys` are texts that people read; without any, `text` stands there. */
export function drawKeys(button: HTMLElement, keys: readonly string[], text: string): void {
  button.replaceChildren(...(keys.length ? keys.map(makeKeyCap) : [text]));
}
