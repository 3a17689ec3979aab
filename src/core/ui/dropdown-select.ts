/** A drop-down menu: a button that shows the chosen option, a list of all options, and a form field with the value. */
import "./dropdown-select.css";
import { q } from "../q/index.ts";
import { makeGlyph } from "./glyph.ts";
import { makeElement } from "./make-element.ts";
import { Menu } from "./menu.ts";

export interface DropdownOption {
  readonly value: string;
  /** In the page's language */
  readonly label: string;
}

export interface DropdownSelectOptions {
  /** In the order of the list */
  options?: readonly DropdownOption[];
  /** The initial value; the first option by default */
  value?: string;
  /** Called when the user has chosen an option, even the current one. */
  change?(value: string, option: DropdownOption): unknown;
  /** The field's name in its form */
  name?: string;
  /** The name for screen readers */
  label?: string;
}

export class DropdownSelect {
  readonly domMount: HTMLElement;
  readonly domButton = makeElement("button", "dropdownSelectButton captureFocus");
  readonly domInput = makeElement("input");
  readonly #buttonText = makeElement("span");
  readonly #items: readonly HTMLButtonElement[];
  readonly #options: readonly DropdownOption[];
  readonly #label: string;
  readonly #change: DropdownSelectOptions["change"];
  readonly #ended = new AbortController();
  #value = "";

  /** Fills the given element. Call `destroy` when it is no longer needed. */
  constructor(mount: HTMLElement, { change, label = "", name = "", options = [], value }: DropdownSelectOptions) {
    this.domMount = mount;
    this.#change = change;
    this.#options = options;
    this.#label = label;
    this.domInput.type = "hidden";
    this.domInput.name = name;
    this.domButton.type = "button";
    this.domButton.append(this.#buttonText, makeGlyph("m6 9 6 6 6-6"));
    this.#items = options.map((option) => this.#makeItem(option));

    const frame = makeElement("div", "dropdownSelectMenu floating menu");
    frame.role = "listbox";
    frame.ariaLabel = label;
    frame.append(...this.#items);
    const root = makeElement("div", "dropdownSelect");
    root.append(this.domInput, this.domButton, frame);
    mount.replaceChildren(root);
    q(this.domButton).captureFocus();
    new Menu(this.domButton, { frame, role: "listbox", endHorizontal: true }).bind(this.#ended.signal);
    this.setValue(value ?? "");
  }

  get value(): string {
    return this.#value;
  }

  /** Selects an option, or the first one if there is no option with this value. Returns the selected value. */
  setValue(value: string, notify = false): string {
    const option = this.#options.find((each) => each.value === value) ?? this.#options[0];
    if (!option) return "";
    this.#value = this.domInput.value = option.value;
    this.#buttonText.textContent = option.label;
    if (this.#label) this.domButton.ariaLabel = `${this.#label}: ${option.label}`;
    for (const [index, item] of this.#items.entries()) {
      const isChosen = this.#options[index] === option;
      item.classList.toggle("selected", isChosen);
      item.ariaSelected = String(isChosen);
    }
    if (notify) this.#change?.(option.value, option);
    return option.value;
  }

  /** Closes the list and empties the element. */
  destroy(): void {
    this.#ended.abort();
    this.domMount.replaceChildren();
  }

  #makeItem({ label, value }: DropdownOption): HTMLButtonElement {
    const item = makeElement("button", "dropdownSelectOption menuEntry", label);
    item.type = "button";
    item.role = "option";
    item.tabIndex = -1;
    item.dataset["value"] = value;
    item.addEventListener("click", () => this.setValue(value, true));
    return item;
  }
}
