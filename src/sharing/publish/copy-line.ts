/** A text to share in a field, with a copy button */
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";

/** How long the button confirms copying, in milliseconds */
const COPIED_TIME = 1500;

export interface CopyLineOptions {
  field: HTMLInputElement | HTMLTextAreaElement;
  /** The name of the field */
  label: string;
  /** The button's text, and its label */
  word: string;
  action: string;
}

/** Creates the line. Clicking the field selects all of its text. */
export function makeCopyLine({ action, field, label, word }: CopyLineOptions): HTMLElement {
  const line = makeElement("div", "shareCopy");
  const button = makeElement("button", "button primary captureFocus basic-tooltip", word);
  let copied: ReturnType<typeof setTimeout> | undefined;
  const name = (text: string) => {
    button.dataset["title"] = text;
    button.ariaLabel = text;
  };
  field.classList.add("textInputBox", "captureFocus");
  field.readOnly = true;
  field.ariaLabel = label;
  field.translate = false;
  for (const type of ["focus", "click"]) field.addEventListener(type, () => field.select());
  button.type = "button";
  name(action);
  button.addEventListener("click", async (event) => {
    event.preventDefault();
    field.select();
    try {
      await navigator.clipboard.writeText(field.value);
    } catch (error) {
      console.error("Error copying text: ", error);
      return;
    }
    clearTimeout(copied);
    name(lang("[[Copied =d6a30a]]"));
    copied = setTimeout(() => name(action), COPIED_TIME);
  });
  line.append(field, button);
  return line;
}
