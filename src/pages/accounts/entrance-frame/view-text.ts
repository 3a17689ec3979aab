/** Texts that a page of the sign-in sets while it is shown, and that follow the choice of another language. */
import { lang } from "../../../core/texts/index.ts";

/** By element, as they were given: markers where they are ours. */
const texts = new Map<Element, string>();

/** Puts a text into an element, to the letter. One of ours may be a marker. A missing element is skipped. */
export function setViewText(element: Element | null, text = ""): void {
  if (!element) return;
  element.removeAttribute("data-lang-id");
  element.removeAttribute("data-lang-text");
  element.textContent = lang(text);
  texts.set(element, text);
}

/** Shows them in the language that was just chosen. */
export function translateViewTexts(): void {
  for (const [element, text] of texts) element.textContent = lang(text);
}

export function forgetViewTexts(): void {
  texts.clear();
}
