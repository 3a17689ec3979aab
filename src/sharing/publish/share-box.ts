/**
 * The box for sharing a folder: the name of its page, its address, its switch and its password. It shows what the
 * server has stored, whichever window has changed it.
 */
import "./share-box.css";
import { q } from "../../core/q/index.ts";
import { translateHtml } from "../../core/texts/index.ts";
import { installXyselect } from "../../core/ui/index.ts";
import { AppState, onAccountChange, registerUnsaved, type UnsavedHolder } from "../../server/state/index.ts";
import { SharePasswordLine, tell } from "./share-password.ts";
import { SharePathLine } from "./share-path.ts";
import { changeShare, shareOf } from "./shares.ts";

const glyph = (lines: string) => `<svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="${lines}"/></svg>`;
const button = (name: string, label: string, lines: string) =>
  `<button type="button" class="iconButton small ${name} captureFocus basic-tooltip" data-title="${label}" aria-label="${label}">${glyph(lines)}</button>`;

const LINES = {
  link: "m11 6 1.5-1.5a5 5 0 0 1 8.415 3.51A5 5 0 0 1 19.5 11.5L18 13M13 18l-1.5 1.5a5 5 0 0 1-8.415-3.51A5 5 0 0 1 4.5 12.5L6 11M9 15l6-6",
  tick: "M20 6 9 17l-5-5",
  dice: "M4 10h8a2 2 0 0 1 2 2v8a2 2 0 0 1-2 2H4a2 2 0 0 1-2-2v-8a2 2 0 0 1 2-2zM17.92 14l3.5-3.5a2.24 2.24 0 0 0 0-3l-5-4.92a2.24 2.24 0 0 0-3 0L10 6M6 18h.01M10 14h.01M15 6h.01M18 9h.01",
  copy: "M10 8h10a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H10a2 2 0 0 1-2-2V10a2 2 0 0 1 2-2zM4 16c-1.1 0-2-.9-2-2V4c0-1.1.9-2 2-2h10c1.1 0 2 .9 2 2",
  globe: "M2 12a10 10 0 1 0 20 0 10 10 0 1 0-20 0M12 2a14.5 14.5 0 0 0 0 20 14.5 14.5 0 0 0 0-20M2 12h20",
  lock: "M5 11h14a2 2 0 0 1 2 2v7a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2v-7a2 2 0 0 1 2-2zM7 11V7a5 5 0 0 1 10 0v4",
  key: "M2.586 17.414A2 2 0 0 0 2 18.828V21a1 1 0 0 0 1 1h3a1 1 0 0 0 1-1v-1a1 1 0 0 1 1-1h1a1 1 0 0 0 1-1v-1a1 1 0 0 1 1-1h.172a2 2 0 0 0 1.414-.586l.814-.814a6.5 6.5 0 1 0-4-4zM16.5 7.5h.01",
  eye: "M2.062 12.348a1 1 0 0 1 0-.696 10.75 10.75 0 0 1 19.876 0 1 1 0 0 1 0 .696 10.75 10.75 0 0 1-19.876 0M9 12a3 3 0 1 0 6 0 3 3 0 1 0-6 0",
  cross: "M18 6 6 18M6 6l12 12",
};

/**
 * With a tabindex, clicks outside the fields keep the focus in the box. The class "reset-kbd" keeps its keys from the
 * lists. The first class isn't "shareBox", because ad blockers hide elements with that name.
 */
const MARKUP = `<div class="publishBox placed reset-kbd" tabindex="-1"><div class="publishBoxBody">
  <div class="shareLine sharePath">
    ${glyph(LINES.link)}<span class="shareMark">${glyph(LINES.tick)}</span><span class="loader"></span>
    <input class="captureFocus" autocomplete="off" autocapitalize="off" spellcheck="false" placeholder="[[Name its page =shrnam]]" aria-label="[[Name of the page =shrnml]]">
    ${button("generatePath", "[[Make one up =shrgen]]", LINES.dice)}${button("copyAddress", "[[Copy URL =d6a309]]", LINES.copy)}
  </div>
  <p class="shareAddress"><a class="captureFocus norouter" target="_blank" rel="noopener" translate="no" hidden></a></p>
  <p class="shareError" role="alert"></p>
  <div class="shareLine sharePublish onOffSliderTop off">
    ${glyph(LINES.globe)}${glyph(LINES.lock)}
    <span class="sharePublishName"><span class="on">[[Public =shrpub]]</span><span class="off">[[Private =shrpri]]</span></span>
    <div><div class="switch"><span class="_xyselect-handle captureFocus" aria-label="[[Public =shrpub]]"></span></div></div>
  </div>
  <div class="shareLine sharePassword empty">
    ${glyph(LINES.key)}
    <input class="captureFocus" type="password" autocomplete="new-password" maxlength="200" aria-label="[[Password for visitors =shrpwl]]">
    ${button("showPassword", "[[Show password =shrpwv]]", LINES.eye)}${button("savePassword", "[[Save password =shrpwb]]", LINES.tick)}${button("removePassword", "[[Remove password =shrpwr]]", LINES.cross)}
    <span class="loader"></span>
  </div>
</div></div>`;

export class ShareBox {
  readonly element: HTMLElement;
  /** 0 for the whole account */
  readonly folder: number;
  /** The title for a new page */
  readonly title: string;
  readonly #path: SharePathLine;
  readonly #password: SharePasswordLine;
  readonly #ended = new AbortController();
  readonly #hash = AppState.bookmarks.hash;

  constructor(folder: number, title: string) {
    this.folder = folder;
    this.title = title;
    const parsed = document.createElement("template");
    parsed.innerHTML = translateHtml(MARKUP);
    this.element = parsed.content.firstElementChild as HTMLElement;
    const { signal } = this.#ended;
    this.#password = new SharePasswordLine(this, signal);
    this.#path = new SharePathLine(this, signal);
    this.#bindSwitch();
    q(this.element).find(".captureFocus").captureFocus();
    const unsaved: UnsavedHolder = {
      count: () => (this.#path.isWaiting || this.#password.isWaiting ? 1 : 0),
      save: () => this.finish(),
      drop: () => {
        this.#path.drop();
        this.#password.forget();
      },
    };
    registerUnsaved(unsaved, signal);
    onAccountChange("account", ({ key }) => key === "web_feeds" && this.#refresh(), signal);
  }

  /** Whether the box is in the page, for the account it was created for */
  get isLive(): boolean {
    return this.element.isConnected && this.isOfOpenAccount && !this.#ended.signal.aborted;
  }

  /** Requests go to the open account, and folders of two accounts can have the same id. */
  get isOfOpenAccount(): boolean {
    return AppState.bookmarks.hash === this.#hash;
  }

  get typedPassword(): string {
    return this.#password.typed;
  }

  /**
   * The password to send with a new name, if none has been stored yet. An existing one is changed with its own button,
   * which also asks about users who know it. In requests, "true" stands for the stored password. While its field has
   * the focus, only half of the password may have been typed.
   */
  get firstPassword(): string {
    const { hasFocus, typed } = this.#password;
    return hasFocus || shareOf(this.folder)?.password || typed === "true" ? "" : typed;
  }

  /** Saves a new name without waiting any longer. Only a page with a name can have a password. */
  saveName(): Promise<void> {
    return this.#path.finish();
  }

  forgetTypedPassword(): void {
    this.#password.forget();
  }

  find<Part extends HTMLElement>(selector: string): Part {
    return this.element.querySelector<Part>(selector)!;
  }

  /**
   * The box is being closed: sends what was typed, first the name, then the password, which needs a page to protect.
   */
  async finish(): Promise<void> {
    await this.#path.finish();
    await this.#password.finish();
  }

  /** Ends the box and everything it has started. */
  end(): void {
    this.#ended.abort();
    this.element.remove();
  }

  /** Disables the switch until there is an address. */
  follow(hasAddress: boolean): void {
    this.find(".sharePublish").inert = !hasAddress;
  }

  #refresh(): void {
    this.#path.refresh();
    this.#password.refresh();
    this.#showPublished();
  }

  /** The switch shows the server's state, even while waiting for the answer. */
  #bindSwitch(): void {
    installXyselect();
    const control = this.find(".sharePublish .switch");
    const done = (place: number) => {
      this.#showPublished();
      void this.#publish(place === 1, control);
    };
    q(control).xyselect({ cols: 2, done });
    this.#showPublished();
  }

  #showPublished(): void {
    const isPublic = shareOf(this.folder)?.publish === 1;
    const { classList } = this.find(".sharePublish");
    classList.toggle("on", isPublic);
    classList.toggle("off", !isPublic);
    q(this.find(".sharePublish .switch")).xyselect("value", isPublic ? 1 : 0, true);
  }

  async #publish(isWanted: boolean, control: HTMLElement): Promise<void> {
    if (!this.isLive || !shareOf(this.folder)) return;
    control.ariaBusy = "true";
    try {
      // Otherwise the page would be open to everyone until the box is closed.
      if (isWanted) await this.#password.finish();
      if (isWanted && this.#password.isWaiting) return;
      await changeShare("webfeed_enabled", this.folder, { enabled: isWanted ? "true" : "" });
    } catch (error) {
      const text = isWanted
        ? "[[The page could not be switched on. Please try again. =shronf]]"
        : "[[The page could not be switched off. Others can still open it. =shroff]]";
      if (this.isLive) tell(error, text);
    } finally {
      control.ariaBusy = null;
      if (this.isLive) this.#showPublished();
    }
  }
}
