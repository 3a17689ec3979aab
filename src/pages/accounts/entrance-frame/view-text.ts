/** Texts that an entrance page sets while it is shown, and that follow changes of the language */
import { lang } from "../../../core/texts/index.ts";

/** By element, as they were set: our own texts as markers */
const texts = new Map<Element, string>();

/** Sets the text of an element, which is shown as it is. Our own texts can be markers. A missing element is skipped. */
export function setViewText(element: Element | null, text = ""): void {
  if (!element) return;
  element.removeAttribute("data-lang-id");
  element.removeAttribute("data-lang-text");
  element.textContent = lang(text);
  texts.set(element, text);
}

/** Updates the texts to the new language. */
export function translateViewTexts(): void {
  for (const [element, text] of texts) element.textContent = lang(text);
}

export function forgetViewTexts(): void {
  texts.clear();
}
