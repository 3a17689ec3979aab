/**
 * The address of a bookmark with a copy button. For a link within the application, it shows the target. The form has an
 * editable one; reminders and documents show a read-only one.
 */
import "./form.css";
import {
  isNotPlainHttp,
  parseTypedUrl,
  trimInvisible,
  validateBookmarkField,
} from "../../../shared/bookmarks/index.ts";
import { guardTextInput, type TextInputGuard } from "../../core/focus/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { makeCopyButton } from "./copy-button.ts";
import type { LinkDetailsEditorOptions } from "./types.ts";

export interface UrlBarOptions
  extends Pick<
    LinkDetailsEditorOptions,
    "editable" | "stackId" | "parentId" | "getDestination" | "openDestination" | "canOpenDestination"
  > {
  url?: string;
  name?: string;
  placeholder?: string;
}

const SECURE = "https";

export class UrlBar {
  readonly $container = makeElement("div", "linkDetailsURL");
  readonly $input = makeElement("input", "input_value linkInput required");
  /** Replaces an address within the application. */
  readonly $destination: HTMLButtonElement | undefined;
  /** The last address that was set */
  url: string;
  readonly #options: UrlBarOptions;
  readonly #isEditable: boolean;
  readonly #guard: TextInputGuard | undefined;

  /** Resolves when a bar can be created. Its styles are loaded with this module. */
  static async loadCss(): Promise<void> {}

  constructor(options: UrlBarOptions = {}) {
    const { editable, name, parentId, placeholder = lang("[[Address =dtaddr]]"), stackId, url = "" } = options;
    const input = this.$input;
    this.#options = options;
    this.#isEditable = editable === true;
    this.url = url;
    input.type = "text";
    input.spellcheck = false;
    input.autocomplete = "off";
    if (name) input.name = name;
    if (stackId !== undefined) input.setAttribute("stack_id", String(stackId));
    if (parentId !== undefined) input.setAttribute("parent_id", String(parentId));
    input.placeholder = placeholder;
    input.ariaLabel = lang("[[Address =dtaddr]]");
    input.value = url;
    input.dataset["keepsTouches"] = "";
    q(input).captureFocus();
    // Runs before other listeners see the pasted text. Typed characters are kept, because some scripts need them within
    // words.
    const dropUnseen = (event: Event) => {
      if ((event as InputEvent).inputType === "insertFromPaste") input.value = trimInvisible(input.value);
    };
    input.addEventListener("input", dropUnseen, true);
    if (this.#isEditable) {
      // A new address is completed before it is saved.
      const stored = (text: string) => (stackId === undefined ? parseTypedUrl(text).value : text);
      this.#guard = guardTextInput(input, (text) => !validateBookmarkField("value", stored(text)));
    }
    input.addEventListener("input", () => this.refreshState());
    input.addEventListener("blur", () => {
      // The beginning of an address is most important.
      input.scrollLeft = 0;
      this.#complete();
    });
    // Also caused by Enter
    input.addEventListener("change", () => this.#complete());
    this.$container.append(
      input,
      makeCopyButton(() => input.value || this.url),
    );
    if (options.getDestination) {
      this.$destination = this.#makeDestination();
      this.$container.append(this.$destination);
    }
    this.refreshState();
  }

  setUrl(url: string): this {
    this.url = url;
    if (this.$input.value !== url) this.$input.value = url;
    this.#guard?.sync();
    this.refreshState();
    return this;
  }

  appendTo(element: Element): this {
    element.append(this.$container);
    return this;
  }

  /** Updates the display with the text in the field. */
  refreshState(): void {
    const { canOpenDestination, getDestination } = this.#options;
    const input = this.$input;
    const button = this.$destination;
    const place = getDestination?.(input.value) ?? "";
    this.$container.classList.toggle(SECURE, !place && isNotPlainHttp(input.value));
    this.$container.classList.toggle("hasDestination", place !== "");
    input.readOnly = !this.#isEditable || place !== "";
    input.tabIndex = place ? -1 : 0;
    if (!button) return;
    button.firstElementChild!.textContent = place;
    button.ariaLabel = place && `${lang("[[Open location =f76894]]")}: ${place.replace(/^↪\s*/, "")}`;
    button.hidden = !place;
    button.disabled = !place || canOpenDestination?.(input.value) === false;
  }

  /** Completes an address without a scheme or with spaces around it, which the field would refuse to save. */
  #complete(): void {
    const input = this.$input;
    const { isUrl, value } = parseTypedUrl(input.value.trim());
    if (!input.matches(".invalid") || !isUrl) return;
    input.value = value;
    input.dispatchEvent(new InputEvent("input", { bubbles: true }));
  }

  #makeDestination(): HTMLButtonElement {
    const button = makeElement("button", "folder-link-destination basic-tooltip reset-kbd");
    button.type = "button";
    button.dataset["title"] = lang("[[Open location =f76894]]");
    button.append(makeElement("span", "folder-link-destination-text"));
    q(button).captureFocus();
    button.addEventListener("click", (event) => {
      event.preventDefault();
      this.#options.openDestination?.(this.$input.value);
    });
    return button;
  }
}

/** Creates a row with an address that can only be read and copied. */
export function createReadOnlyUrlRow(url: string): HTMLElement {
  const row = makeElement("div", "linkDetailsURL");
  row.classList.toggle(SECURE, isNotPlainHttp(url));
  const text = makeElement("span", "linkDetailsURLText", url);
  text.tabIndex = 0;
  text.dataset["keepsTouches"] = "";
  text.addEventListener("blur", () => {
    text.scrollLeft = 0;
  });
  const frame = makeElement("div", "linkInput");
  frame.append(text);
  row.append(
    frame,
    makeCopyButton(() => url),
  );
  return row;
}
