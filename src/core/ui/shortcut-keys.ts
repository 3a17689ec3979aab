/** Draws a shortcut on its button as a series of keys, or a text instead. */
import "./shortcut-keys.css";
import { lang } from "../texts/index.ts";
import { makeElement } from "./make-element.ts";

/** Keys that have other names in some languages */
const TRANSLATED: ReadonlyMap<string, string> = new Map([
  ["Ctrl", "[[Ctrl =kbd003]]"],
  ["Shift", "[[Shift =kbd005]]"],
  ["Space", "[[Space =kbd006]]"],
]);

/** A key with its name, which may be English or already translated */
export function makeKeyCap(name: string): HTMLElement {
  return makeElement("kbd", "keyCap", lang(TRANSLATED.get(name) ?? name));
}

/** `keys` are the displayed names. If there are none, `text` is shown. */
export function drawKeys(button: HTMLElement, keys: readonly string[], text: string): void {
  button.replaceChildren(...(keys.length ? keys.map(makeKeyCap) : [text]));
}
