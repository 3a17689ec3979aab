/**
 * Shows new features one after the other: a short video, a sentence, and a link. The manager page loads this if there
 * are features that the account hasn't seen.
 */
import "./new-features.css";
import { isWebAddress } from "../../../shared/bookmarks/index.ts";
import { type NewFeature, SEEN_FEATURES } from "../../../shared/protocol/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { lang, translateHtml } from "../../core/texts/index.ts";
import { Dialog, installToggle, makeElement } from "../../core/ui/index.ts";
import { callProcedure } from "../../server/requests/index.ts";

/** The delays before trying to play, in milliseconds, because some browsers refuse the first time */
const PLAY_TIMES = [100, 1000];
/** If there is no picture after this time, a play button appears, in milliseconds. */
const TIMEOUT = 500;

const MARKUP = `
  <div class="whatsNewContent">
    <div class="whatsNewVideoArea">
      <video loop muted playsinline></video>
      <span class="loader"></span>
      <button type="button" class="whatsNewPlay captureFocus" aria-label="[[Play =nwfply]]"><svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="M7 4v16l13-8z" /></svg></button>
    </div>
    <div class="whatsNewText" aria-live="polite">
      <p class="sheetEyebrow fieldHint">[[New in Dovenix =nwftit]]</p>
      <h2></h2>
      <p class="whatsNewBody"></p>
      <a class="captureFocus" target="_blank" rel="noopener">[[Learn more =nwfmor]]</a>
    </div>
  </div>
  <div class="promptButtons">
    <button type="button" class="button plain aside neverShow captureFocus"><svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="m7 12 3.500 3.500L17 9" /></svg>[[Don’t show again =nwfnev]]</button>
    <button type="button" class="button whatsNewPrevious captureFocus">[[Back =b99a26]]</button>
    <button type="button" class="button primary whatsNewNext captureFocus">[[Next =nwfnxt]]</button>
    <button type="button" class="button primary whatsNewClose captureFocus">[[Done =nwfdon]]</button>
  </div>`;

/**
 * Holds one dialog and one video element for all the items. `#step()` moves the index and
 * `loadItem()` refills the same frame, while an abort signal for each video ends its timers and
 * listeners before the next one starts.
 */
class WhatsNew {
  readonly #items: readonly NewFeature[];
  readonly #frame = makeElement("section", "whatsNewModel");
  readonly #dialog: Dialog;
  /**
   * Has to be set before `loadItem()` runs, because the buttons are chosen by it and not by the
   * item passed in.
   */
  #index = 0;
  /** Aborted when the current video ends */
  #playback = new AbortController();

  constructor(items: readonly NewFeature[], onClose: () => void) {
    installToggle();
    this.#items = items;
    this.#frame.innerHTML = translateHtml(MARKUP);
    this.#dialog = new Dialog(this.#frame, {
      onClose: () => {
        // Stops the video and clears pending attempts to play, which would otherwise go on after
        // the dialog is gone.
        this.#playback.abort();
        onClose();
      },
    });
    this.#dialog.backdrop.classList.add("whatsNew");
    this.#bind();
  }

  open(): void {
    // Needs at least one item.
    this.loadItem(this.#items[0]!);
    this.#dialog.open();
  }

  loadItem(item: NewFeature): void {
    const isFirst = this.#index === 0;
    // A single item is both first and last, so it gets neither the back nor the next button, just
    // the one that closes the dialog.
    const isLast = this.#index === this.#items.length - 1;
    this.#part("h2").textContent = lang(item.title);
    this.#part(".whatsNewBody").textContent = lang(item.text);
    const more = this.#part<HTMLAnchorElement>(".whatsNewText a");
    const address = item.learn_more ?? "";
    // The link is shown only for a web address. A missing or different value hides it and empties
    // its target.
    more.hidden = !isWebAddress(address);
    more.href = more.hidden ? "" : address;
    this.#part(".whatsNewPrevious").hidden = isFirst;
    this.#part(".whatsNewNext").hidden = isLast;
    this.#part(".whatsNewClose").hidden = !isLast;
    // The main button changes with the position, and `#step()` relies on `firstFocus` being up to
    // date after this.
    const main = this.#part(isLast ? ".whatsNewClose" : ".whatsNewNext");
    this.#dialog.mainButton = main;
    this.#dialog.firstFocus = main;
    this.#showVideo(item.video);
  }

  #part<Part extends HTMLElement>(selector: string): Part {
    return this.#frame.querySelector<Part>(selector)!;
  }

  #bind(): void {
    const onClick = (selector: string, action: () => void) =>
      this.#part(selector).addEventListener("click", () => action());
    onClick(".whatsNewNext", () => this.#step(1));
    onClick(".whatsNewPrevious", () => this.#step(-1));
    onClick(".whatsNewClose", () => this.#dialog.close());
    // Covers the play button too, since its clicks bubble up to the area.
    onClick(".whatsNewVideoArea", () => this.#play());
    const never = q(this.#part(".neverShow"));
    never.toggle((isOn, fromUser) => {
      // A change made by code isn't saved. This matters for the callback, which puts the toggle
      // back after a failed request and would otherwise send another one.
      if (fromUser) void this.#saveNever(isOn, () => never.toggle(!isOn, false));
    });
  }

  #step(distance: 1 | -1): void {
    // Beyond either end the lookup gives undefined, and the index stays as it was: with three
    // items, index 2 plus 1 finds nothing at 3.
    const item = this.#items[this.#index + distance];
    if (!item) return;
    this.#index += distance;
    this.loadItem(item);
    // The button that was pressed may have been removed.
    q(this.#dialog.firstFocus!).smartFocus();
  }

  #showVideo(address = ""): void {
    // Ends everything that belongs to the previous video: its listeners, its timers and its
    // playback. Without this, an old timer could act on the new video, as both use the same
    // element.
    this.#playback.abort();
    this.#playback = new AbortController();
    const { signal } = this.#playback;
    const area = this.#part(".whatsNewVideoArea");
    const video = this.#part<HTMLVideoElement>("video");
    area.hidden = !isWebAddress(address);
    area.classList.add("loading");
    area.classList.remove("noAutoplay");
    video.pause();
    signal.addEventListener("abort", () => video.pause());
    // Without a web address the area stays hidden and nothing is loaded. The previous video has
    // been paused above.
    if (area.hidden) return;
    // `canplay` can fire more than once for the same video, for instance after buffering, so
    // `once` keeps the timers from being set up again.
    video.addEventListener("canplay", () => this.#startVideo(signal), { signal, once: true });
    video.addEventListener("playing", () => area.classList.remove("noAutoplay"), { signal });
    // Set after the listeners, so that they are in place when loading begins.
    video.src = address;
    video.load();
  }

  /**
   * Tries to play after 100 and 1000 ms, and looks in between, at 500 ms, whether the video is
   * still paused. If so, the play button appears; should the second attempt work, the "playing"
   * listener removes it again.
   */
  #startVideo(signal: AbortSignal): void {
    const area = this.#part(".whatsNewVideoArea");
    area.classList.remove("loading");
    const invite = () => area.classList.toggle("noAutoplay", this.#part<HTMLVideoElement>("video").paused);
    const timers = [setTimeout(invite, TIMEOUT), ...PLAY_TIMES.map((time) => setTimeout(() => this.#play(), time))];
    // Moving on or closing the dialog within the first second cancels the attempts that are left.
    signal.addEventListener("abort", () => timers.forEach(clearTimeout));
  }

  #play(): void {
    // If the browser refuses, the play button stays.
    this.#part<HTMLVideoElement>("video")
      .play()
      .catch(() => {});
  }

  /**
   * The toggle has already changed when this runs. If the request fails, `revert` restores the
   * previous state and the user is told; a canceled request leaves the toggle alone and shows
   * nothing.
   */
  async #saveNever(isOn: boolean, revert: () => void): Promise<void> {
    try {
      await callProcedure("never_show_new_features", { on: isOn ? 1 : 0 }, { ofAccount: true, appliesEvents: true });
    } catch (error) {
      if (codeOf(error) === REQUEST_CANCELED) return;
      revert();
      showHardMessage(lang("[[Dovenix could not save this setting. Your previous choice is still active. =fri008]]"));
    }
  }
}

/**
 * Shows new features, oldest first, and records that the account has seen them. Resolves when the dialog has closed.
 */
export function showNewFeatures(items: readonly NewFeature[]): Promise<void> {
  const { app_key, data_key } = SEEN_FEATURES;
  // The items come oldest first, so the last one's creation value covers them all. An empty list
  // isn't allowed here.
  const data = JSON.stringify({ [data_key]: items.at(-1)!.created });
  // Sent as the dialog opens, without waiting for the user to go through the items. A failure
  // doesn't keep the dialog from showing.
  callProcedure("app_data_set", { app_key, data }, { ofAccount: true }).catch((error: unknown) => {
    console.warn("The server doesn't know yet that the new features were shown, so they will appear again.", error);
  });
  // `resolve` serves as the dialog's `onClose`, so the promise stays pending while the dialog is
  // open.
  return new Promise((resolve) => new WhatsNew(items, resolve).open());
}
