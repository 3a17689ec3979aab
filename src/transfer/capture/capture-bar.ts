/** The bar at the top of the page that offers to save a captured page. Shown by the bridge to the browser extension. */
import "./capture-bar.css";
import missingIcon from "../../assets/missing-site.svg";
import { lang } from "../../core/texts/index.ts";
import { makeElement, makeGlyph } from "../../core/ui/index.ts";
import type { CapturedPageData } from "./captured-page.ts";

export interface CaptureBarActions {
  onSave(): void;
  onClose(): void;
  /** The user wants to edit the bookmark first, for example its folder or tags. */
  onEdit(): void;
}

const SHOWN = "queue-extension-bookmark";
const CROSS = "M18 6 6 18M6 6l12 12";
const PEN = "M21.2 6.8a2.8 2.8 0 0 0-4-4L4 16l-1.3 4.5a.6.6 0 0 0 .8.8L8 20zM15 5l4 4";

export class CaptureBar {
  readonly element: HTMLElement = makeElement("section", "queue-extension-bookmark-container floating");
  readonly #icon = makeElement("div", "bookmark-icon");
  readonly #image: HTMLImageElement = document.createElement("img");
  readonly #right = makeElement("div", "bar-right disabled");

  constructor(page: CapturedPageData, actions: CaptureBarActions) {
    this.element.ariaLabel = lang("[[Save Bookmark =4tuajm]]");
    this.element.append(this.#makeCard(page), this.#right);
    this.#addButtons(actions);
    this.element.addEventListener("keydown", (event) => {
      if (event.key !== "Escape") return;
      event.stopPropagation();
      actions.onClose();
    });
    document.body.append(this.element);
  }

  /** Slides the bar in, if it still exists. */
  show(): void {
    if (this.element.isConnected) document.body.classList.add(SHOWN);
  }

  remove(): void {
    this.element.remove();
    document.body.classList.remove(SHOWN);
  }

  /** Shows that the icon is being loaded. */
  setLoading(isLoading: boolean): void {
    this.#icon.classList.toggle("loading", isLoading);
  }

  /** Shows the icon, or that there is none. From now on, the page can be saved. */
  settle(icon: string | undefined): void {
    this.setLoading(false);
    this.#image.src = icon || missingIcon;
    this.#right.classList.remove("disabled");
    for (const button of this.#right.querySelectorAll("button")) button.ariaDisabled = null;
  }

  #makeCard({ title, url }: CapturedPageData): HTMLElement {
    this.#image.className = "queue-extension-bookmark-icon";
    this.#image.alt = "";
    this.#image.src = missingIcon;
    this.#image.addEventListener("error", () => {
      if (this.#image.src !== missingIcon) this.#image.src = missingIcon;
    });
    this.#icon.append(this.#image);

    const name = makeElement("div", "bookmark-title");
    name.textContent = title || url;
    const link = makeElement("span", "bookmark-link");
    link.textContent = link.title = url;
    const more = makeElement("div", "bookmark-moreinfo");
    more.append(link, makeElement("span", "bookmark-status"));
    const words = makeElement("div", "bookmark-words");
    words.translate = false;
    words.append(name, more);

    const card = makeElement("div", "bookmark-card");
    card.append(this.#icon, words);
    const left = makeElement("div", "bar-left");
    left.append(card);
    return left;
  }

  #addButtons({ onClose, onEdit, onSave }: CaptureBarActions): void {
    const edit = makeButton("iconButton basic-tooltip", onEdit);
    edit.ariaLabel = lang("[[Edit before saving =capedt]]");
    edit.dataset["title"] = edit.ariaLabel;
    edit.append(makeGlyph(PEN));
    const close = makeButton("button plain notNow", onClose);
    close.ariaLabel = lang("[[Not now =capnot]]");
    const words = makeElement("span");
    words.textContent = close.ariaLabel;
    close.append(makeGlyph(CROSS), words);
    const save = makeButton("button primary", onSave);
    save.textContent = lang("[[Save Bookmark =4tuajm]]");
    for (const button of [edit, save]) button.ariaDisabled = "true";
    this.#right.append(edit, close, save);
  }
}

/** Not marked as unfocusable, because it is only disabled for a moment */
function makeButton(className: string, press: () => void): HTMLButtonElement {
  const button = document.createElement("button");
  button.type = "button";
  button.className = className;
  button.addEventListener("click", () => {
    if (button.ariaDisabled !== "true") press();
  });
  return button;
}
