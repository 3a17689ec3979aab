/** Draws a shortcut on its button as a series of keys, or a text instead. */
import "./shortcut-keys.css";
import { keyLabel } from "../../../shared/desktop/index.ts";
import { lang } from "../texts/index.ts";
import { makeElement } from "./make-element.ts";

/** A key. `name` is its English name or a translation marker. */
export function makeKeyCap(name: string): HTMLElement {
  return makeElement("kbd", "keyCap", lang(keyLabel(name)));
}

/** `keys` are names for `makeKeyCap`. If there are none, `text` is shown. */
export function drawKeys(button: HTMLElement, keys: readonly string[], text: string): void {
  button.replaceChildren(...(keys.length ? keys.map(makeKeyCap) : [text]));
}
