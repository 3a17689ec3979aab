/**
 * The button that removes a card from its document. The first click asks for confirmation, the second one removes the
 * card.
 */
import { lang } from "../../core/texts/index.ts";
import { makeCardButton } from "./card-button.ts";

export class RemovalButton {
  readonly element: HTMLButtonElement;
  readonly #remove: () => void;
  #asking: AbortController | undefined;

  constructor(remove: () => void) {
    this.#remove = remove;
    this.element = makeCardButton("remove", lang("[[Remove section =tedbrm]]"), ({ detail }) => {
      // A double click must not confirm the question.
      if (detail !== 2) this.#press();
    });
    this.element.classList.add("document-bookmark-remove");
    const confirm = document.createElement("span");
    confirm.textContent = lang("[[Confirm =tedbcf]]");
    this.element.append(confirm);
    this.element.addEventListener("keydown", (event) => {
      // Holding the key down must not confirm the question.
      if (event.repeat && event.key === "Enter") event.preventDefault();
      if (event.key !== "Escape" || !this.#asking) return;
      event.preventDefault();
      event.stopPropagation();
      this.cancel();
    });
    this.element.addEventListener("blur", () => this.cancel());
  }

  /** Withdraws the question. */
  cancel(): void {
    if (!this.#asking) return;
    this.#asking.abort();
    this.#asking = undefined;
    delete this.element.dataset["confirming"];
    this.element.ariaLabel = lang("[[Remove section =tedbrm]]");
  }

  #press(): void {
    if (this.#asking) {
      this.cancel();
      this.#remove();
      return;
    }
    this.#asking = new AbortController();
    this.element.dataset["confirming"] = "";
    this.element.ariaLabel = lang("[[Confirm =tedbcf]]");
    this.element.focus({ preventScroll: true });
    const leave = ({ target }: Event) => {
      if (!this.element.contains(target as Node)) this.cancel();
    };
    window.addEventListener("pointerdown", leave, { capture: true, signal: this.#asking.signal });
  }
}
