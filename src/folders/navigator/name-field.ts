/**
 * The field for finding a folder or naming a new one. It exists as long as its navigator, and nothing moves its caret.
 */
import { focusedElement, guardTextInput } from "../../core/focus/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import type { NavigatorAction } from "./folder-rows.ts";
import { acceptsName } from "./path-items.ts";
import { FOLDER_NAVIGATOR as BASE } from "./types.ts";

export class NameField {
  readonly element = makeElement("span", `${BASE}-input-group`);
  readonly input = makeElement("input", `${BASE}-input`);
  readonly #clear = makeElement("button", `${BASE}-clear`, "x");
  readonly #guard;

  constructor(listId: string) {
    const { element, input } = this;
    input.type = "text";
    input.autocomplete = "off";
    input.spellcheck = false;
    input.dataset["folderNavInput"] = "1";
    input.role = "combobox";
    input.ariaHasPopup = "listbox";
    input.ariaAutoComplete = "list";
    input.ariaExpanded = "false";
    input.setAttribute("aria-controls", listId);
    this.#guard = guardTextInput(input, acceptsName);

    this.#clear.type = "button";
    const action: NavigatorAction = "clear-input";
    this.#clear.dataset["folderNavAction"] = action;
    element.append(input, this.#clear);
    this.show("", false);
  }

  get hasFocus(): boolean {
    return focusedElement() === this.input;
  }

  /** Shows a text that was selected elsewhere. Typed text, and text from an input method, stays as it is. */
  show(text: string, findsOnly: boolean): void {
    const { input } = this;
    input.placeholder = input.ariaLabel = findsOnly
      ? lang("[[Find folder =mcorder13]]")
      : lang("[[Find or name a folder =fnvfnd]]");
    this.#clear.ariaLabel = findsOnly ? lang("[[Clear the search =fnvcls]]") : lang("[[Clear the name =fnvcln]]");
    this.#clear.hidden = !text;
    if (this.#guard.composing || input.value === text) return;
    input.value = text;
    this.#guard.sync();
  }

  /** Focuses the field, with the caret after its text. */
  focus(): void {
    if (this.hasFocus) return;
    const { input } = this;
    input.focus({ preventScroll: true });
    input.setSelectionRange(input.value.length, input.value.length);
  }
}
