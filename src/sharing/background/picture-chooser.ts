/**
 * Finds a photo for the background. It opens below its line in the settings, so that the page can preview each picture.
 */
import { isWebAddress } from "../../../shared/bookmarks/index.ts";
import type { BackgroundPicture } from "../../../shared/protocol/index.ts";
import { serverAddress } from "../../core/addresses/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fill, makeElement, makeGlyph, makeSettingsButton } from "../../core/ui/index.ts";
import { openAddress } from "../../lists/index.ts";
import { callProcedure } from "../../server/requests/index.ts";
import { followSetting, settingValue } from "../../server/state/index.ts";
import { choosePicture, readPicture } from "./pictures.ts";

/** The delay after typing before the search starts, in milliseconds */
const SEARCH_DELAY = 500;
const PLACEHOLDERS = 6;

export class PictureChooser {
  readonly element = makeElement("div", "pictureChooser");
  readonly #field = makeElement("input", "textInputBox captureFocus");
  readonly #results = makeElement("div", "pictureResults");
  readonly #more: HTMLButtonElement;
  /** The element that opened it, which gets the focus back */
  #opener: HTMLElement | undefined;
  #searchTimer: ReturnType<typeof setTimeout> | undefined;
  #page = 1;
  /** Counts the searches, so that answers to earlier ones can be ignored. */
  #search = 0;

  constructor(signal: AbortSignal) {
    const label = lang("[[Search photos =bgpspl]]");
    Object.assign(this.#field, {
      id: "unsplash-search-input",
      type: "search",
      maxLength: 200,
      placeholder: label,
      ariaLabel: label,
      autocomplete: "off",
    });
    const close = makeElement("button", "iconButton small captureFocus basic-tooltip");
    close.type = "button";
    close.dataset["title"] = close.ariaLabel = lang("[[Close =d6a062]]");
    close.append(makeGlyph("M18 6 6 18M6 6l12 12"));
    this.#more = makeSettingsButton({
      id: "unsplash-load-more",
      label: "[[Load more =bgpmor]]",
      press: () => this.#loadMore(),
    });
    const head = makeElement("div", "pictureSearch");
    head.append(this.#field, close);
    this.#results.role = "list";
    this.element.hidden = this.#more.hidden = true;
    this.element.append(head, this.#results, this.#more);

    close.addEventListener("click", () => this.close());
    this.#field.addEventListener("input", () => {
      clearTimeout(this.#searchTimer);
      this.#searchTimer = setTimeout(() => void this.#find(), SEARCH_DELAY);
    });
    this.element.addEventListener("keydown", (event) => {
      if (event.key !== "Escape" || event.isComposing) return;
      // The key is handled here, so that the settings stay open.
      event.preventDefault();
      event.stopPropagation();
      this.close();
    });
    followSetting("background-image", () => this.#markChosen(), signal);
    signal.addEventListener("abort", () => this.#end(), { once: true });
  }

  /** Shows the popular photos, or closes if it is already open. */
  open(opener: HTMLElement): void {
    if (!this.element.hidden) {
      this.close();
      return;
    }
    this.#opener = opener;
    this.element.hidden = false;
    document.body.classList.add("choosing-background");
    this.#field.value = "";
    this.#field.focus({ preventScroll: true });
    this.element.scrollIntoView({ block: "nearest" });
    const placeholders = Array.from({ length: PLACEHOLDERS }, () => makeElement("div", "pictureResult placeholder"));
    this.#results.replaceChildren(...placeholders);
    void this.#find();
  }

  close(): void {
    this.#end();
    this.element.hidden = true;
    this.#results.replaceChildren();
    if (this.#opener?.isConnected) this.#opener.focus({ preventScroll: true });
  }

  /** Adds a tile for each picture. */
  showBackgroundPictureResults(pictures: readonly BackgroundPicture[]): void {
    this.#results.append(...pictures.map(makeTile));
    q(this.#results).find(".captureFocus").captureFocus();
    this.#markChosen();
  }

  #end(): void {
    clearTimeout(this.#searchTimer);
    this.#search++;
    document.body.classList.remove("choosing-background");
  }

  /** Searches for the text in the field, starting with the first page. */
  async #find(): Promise<void> {
    this.#page = 1;
    this.#more.hidden = true;
    const pictures = await this.#ask();
    if (!pictures) return;
    this.#results.replaceChildren();
    if (!pictures.length) this.#results.append(makeElement("p", "settingsHint", lang("[[No photos found. =bgpnon]]")));
    this.showBackgroundPictureResults(pictures);
    this.#more.hidden = !pictures.length;
  }

  async #loadMore(): Promise<void> {
    if (this.#more.classList.contains("buttonLoading")) return;
    this.#more.classList.add("buttonLoading");
    this.#page++;
    const pictures = await this.#ask();
    this.#more.classList.remove("buttonLoading");
    if (!pictures) return;
    const last = this.#results.childElementCount;
    this.showBackgroundPictureResults(pictures);
    // There are no more pictures.
    if (!pictures.length) this.#more.hidden = true;
    this.#results.children[pictures.length ? last : last - 1]?.querySelector("button")?.focus({ preventScroll: true });
  }

  /** Resolves with undefined if the request has failed or was replaced by a newer one. */
  async #ask(): Promise<readonly BackgroundPicture[] | undefined> {
    const current = ++this.#search;
    const value = this.#field.value.trim();
    const isPopular = !value && this.#page === 1;
    const options = { ofAccount: true } as const;
    try {
      const { output } = isPopular
        ? await callProcedure("loadPopularUnsplashPhotos", {}, options)
        : await callProcedure("searchUnsplashBackground", { value, page: this.#page }, options);
      return current === this.#search ? output : undefined;
    } catch (error) {
      if (current !== this.#search || codeOf(error) === REQUEST_CANCELED) return undefined;
      if (this.#page > 1) this.#page--;
      for (const placeholder of this.#results.querySelectorAll(".placeholder")) placeholder.remove();
      showHardMessage(lang("[[The photos could not be loaded. Please try again. =bgpfai]]"));
      return undefined;
    }
  }

  #markChosen(): void {
    const chosen = readPicture(settingValue("background-image"))?.full;
    for (const button of this.#results.querySelectorAll<HTMLElement>("button")) {
      button.ariaPressed = String(button.dataset["full"] === chosen);
    }
  }
}

/** Names come from another service, so they are shown as they are. */
function makeTile(picture: BackgroundPicture): HTMLElement {
  const { full, link, photographer, thumb } = picture;
  const tile = makeElement("div", "pictureResult");
  tile.role = "listitem";
  const choose = makeElement("button", "captureFocus");
  choose.type = "button";
  choose.dataset["full"] = full;
  choose.ariaLabel = fill(lang("[[Use the photo by {name} =bgpuse]]"), { name: photographer });
  choose.style.backgroundImage = `url(${JSON.stringify(new URL(thumb, serverAddress).href)})`;
  choose.addEventListener("click", () => choosePicture(picture));
  tile.append(choose);
  const address = URL.canParse(link, serverAddress) && link ? new URL(link, serverAddress).href : "";
  const credit = makeElement("a", "captureFocus", photographer);
  if (isWebAddress(address)) {
    Object.assign(credit, { href: address, target: "_blank", rel: "noreferrer noopener" });
    credit.addEventListener("click", (event) => {
      event.preventDefault();
      void openAddress(address);
    });
  }
  tile.append(credit);
  return tile;
}
