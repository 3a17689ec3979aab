/** The message that says what a preview shows. There is one for each settings panel. It doesn't block clicks. */
import { makeElement } from "../../core/ui/index.ts";

/** How long the message stays, in milliseconds */
export const NOTICE_TIME = 1500;

export class PreviewNotice {
  readonly #element = makeElement("div", "floating settings-preview-notice");
  readonly #text = makeElement("span");
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    const check = makeElement("span", "", "✓");
    check.ariaHidden = "true";
    this.#element.role = "status";
    this.#element.append(check, this.#text);
  }

  /** Shows a text for a moment, or until it is hidden. */
  show(text: string, { stays = false } = {}): void {
    clearTimeout(this.#timer);
    if (!this.#element.isConnected) document.body.append(this.#element);
    if (this.#text.textContent !== text) this.#text.textContent = text;
    if (!stays) this.#timer = setTimeout(() => this.hide(), NOTICE_TIME);
  }

  hide(): void {
    clearTimeout(this.#timer);
    this.#element.remove();
  }
}
