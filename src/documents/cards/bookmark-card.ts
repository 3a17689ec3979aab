/**
 * A bookmark card in a document. It shows the current bookmark, or what the document has stored of it.
 * `DocumentBookmarkCards` creates one for each element that the editor passes to it, and finds its bookmark.
 */
import "./cards.css";
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import missingIcon from "../../assets/missing-site.svg";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { createReadOnlyUrlRow, detailsHooks } from "../../details/form/index.ts";
import { processIcon } from "../../lists/index.ts";
import { createBookmarkAnchor } from "../../reminders/index.ts";
import type { DocumentBookmarkSection } from "../model/index.ts";
import { makeCardButton, renderCardButton } from "./card-button.ts";
import { RemovalButton } from "./removal-button.ts";

export interface CardActions {
  isCurrent(): boolean;
  /** Shows the bookmark in the lists. */
  locate(): void;
  /** Adds the bookmark to the selection in the lists. */
  select(): void;
}

export interface CardContent {
  /** The bookmark, if it still exists */
  live: StackRecord | undefined;
  canSelect: boolean;
  /** Whether the address may come from another user */
  isPublicLink: boolean;
}

/** The elements of a card. They are rebuilt when its address changes. */
interface Parts {
  title: HTMLElement;
  icon: HTMLImageElement;
  removal: RemovalButton;
  locate: HTMLButtonElement;
  select: HTMLButtonElement;
  media: HTMLElement;
}

export class DocumentBookmarkCard {
  section: DocumentBookmarkSection;
  /** Removes the section from the document; null without write access */
  remove: (() => void) | null;
  /** The bookmark's encrypted reference for the clipboard, or its promise */
  reference: string | Promise<string | undefined> | undefined;
  /** The id of the bookmark that `reference` refers to */
  sealedId: number | undefined;
  readonly element: HTMLElement;
  readonly #actions: CardActions;
  #content: CardContent = { live: undefined, canSelect: false, isPublicLink: true };
  #parts: Parts | undefined;
  /** The state for which the elements were built */
  #builtFor = "";
  #isVisible = false;
  #iconKey = "";
  #mediaUrl = "";

  constructor(
    element: HTMLElement,
    section: DocumentBookmarkSection,
    remove: (() => void) | null,
    actions: CardActions,
  ) {
    this.element = element;
    this.section = section;
    this.remove = remove;
    this.#actions = actions;
    element.classList.add("document-bookmark-card", "rem-info-card");
    element.role = "group";
  }

  /** Updates the card with the current bookmark. */
  update(content: CardContent): void {
    this.#content = content;
    const { canSelect, isPublicLink, live } = content;
    const url = live?.value || this.section.url;
    const key = JSON.stringify([url, isPublicLink]);
    if (!this.#parts || key !== this.#builtFor) {
      this.#builtFor = key;
      this.#build(url, isPublicLink);
    }
    const { locate, removal, select, title } = this.#parts!;
    const text = (live ? live.nickname : this.section.title) || url;
    if (title.textContent !== text) title.textContent = this.element.ariaLabel = text;
    locate.hidden = !live;
    select.hidden = !canSelect;
    removal.element.hidden = !this.remove;
    if (this.#isVisible) this.#showPictures(url);
  }

  /** Call this when the card becomes visible. Before that, it loads nothing. */
  show(): void {
    this.#isVisible = true;
    this.update(this.#content);
  }

  cancelRemoval(): void {
    this.#parts?.removal.cancel();
  }

  #build(url: string, isPublicLink: boolean): void {
    this.cancelRemoval();
    this.#iconKey = this.#mediaUrl = "";
    const icon = makeElement("img", "rem-info-card-icon");
    icon.alt = "";
    icon.src = missingIcon;
    const title = makeElement("span");
    const titleBox = makeElement("div", "document-bookmark-title");
    titleBox.append(title);
    const removal = new RemovalButton(() => this.#actions.isCurrent() && this.remove?.());
    const head = makeElement("div", "document-bookmark-head");
    head.append(icon, titleBox, removal.element);

    const open = createBookmarkAnchor(url, isPublicLink);
    renderCardButton(open, "open", lang("[[Open =tedbop]]"));
    const locate = makeCardButton("location", lang("[[Open location =f76894]]"), () => this.#actions.locate());
    const select = makeCardButton("select", lang("[[Select =tedbse]]"), () => this.#actions.select());
    const actions = makeElement("div", "document-bookmark-actions");
    actions.append(createReadOnlyUrlRow(url), open, locate, select);
    const media = makeElement("div", "document-bookmark-media");
    this.#parts = { icon, locate, media, removal, select, title };
    this.element.replaceChildren(head, actions, media);
  }

  #showPictures(url: string): void {
    const { icon, media } = this.#parts!;
    const { live } = this.#content;
    const key = live?.icon ?? "";
    if (key !== this.#iconKey) {
      this.#iconKey = key;
      icon.src = missingIcon;
      const fail = (error: unknown) => console.warn("Could not load document bookmark icon.", error);
      if (key) processIcon(key, icon, live).catch(fail);
    }
    if (url === this.#mediaUrl) return;
    this.#mediaUrl = url;
    const isCurrent = () => this.#actions.isCurrent() && media.isConnected && this.#parts?.media === media;
    const options = {
      autoplay: false,
      isCurrent,
      source: live ? { stack_id: live.stack_id, value: live.value } : null,
      beforeNavigate: async () => {},
    };
    detailsHooks.mountMediaWidget?.(media, url, options).catch((error: unknown) => {
      console.warn("Could not show the player of a document's bookmark.", error);
    });
  }
}
