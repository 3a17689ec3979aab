/**
 * Recommends the browser extension, with a short video, its advantages, and a link to the shop for this browser.
 * Clicking its card in the settings opens it as a dialog; it can also be a step of the onboarding.
 */
import "./extension-recommender.css";
import type { LoadAnswer } from "../../../shared/protocol/index.ts";
import { outsideLink } from "../../core/addresses/index.ts";
import { isEdge, isFirefox } from "../../core/preferences/index.ts";
import { makeEntranceDialog } from "../../core/public-entrance-header/index.ts";
import { translateHtml } from "../../core/texts/index.ts";
import { Dialog, makeElement } from "../../core/ui/index.ts";
import { callProcedure } from "../../server/requests/index.ts";

export type ExtensionBrowser = "CHROME" | "FIREFOX" | "EDGE";
export type RecommendationAnswer = "accept" | "decline";

export interface RecommenderOptions {
  loadResponse?: LoadAnswer;
  /** Shown until the video plays. */
  poster?: string;
  /** Starts with the video. */
  playsVideo?: boolean;
  /** A separate dialog, not a step of the onboarding */
  isDialog?: boolean;
  /** The progress of the onboarding */
  progressElement?: HTMLElement | null;
  /** The user's previous answer */
  initialAnswer?: unknown;
  /** The browser that the extension is for, if it isn't the current one */
  browser?: ExtensionBrowser;
  /** Awaited before the answer is sent. */
  onAccept?(): unknown;
  /**
   * Awaited when the user continues without having accepted, before the "decline" answer is sent.
   * An earlier acceptance skips both.
   */
  onDecline?(): unknown;
}

/**
 * "back" comes from the back button or from closing the dialog itself, "forward" from the continue
 * button. The action is absent when `close()` is called without a result.
 */
export interface RecommenderResult {
  action?: "back" | "forward";
}

const MARKUP = `
  <h2>[[Browser Extension =b39cb9]]</h2>
  <p>[[Dovenix works even better as an extension! =bd68fd]]</p>
  <div class="view-watch-video" hidden>
    <p>[[Get toolbar access to all your bookmarks, without ever needing to go to Dovenix. =b40187]]</p>
    <video loop playsinline controls muted preload="none">[[Your browser does not support the video tag. =b7f351]]</video>
    <p><button type="button" class="captureFocus">[[Read more =b76b01]]</button> [[about how the Dovenix browser extension works. =bc8bb5]]</p>
  </div>
  <div class="view-read-more">
    <p>[[With the Dovenix browser extension you can have: =bbe23c]]</p>
    <ul>
      <li>[[Toolbar popup access to your bookmarks. =b4fddd]]</li>
      <li>[[Very accurate icon and keyword list sourced directly from the open tab. =b54974]]</li>
      <li>[[An optional new tab page. =b0f753]]</li>
      <li>[[Easily see if a link has been bookmarked from the color of the toolbar icon. =b8a20d]]</li>
      <li>[[Better security like protection against phishing and cross-site scripting attacks. =b02cf2]]</li>
    </ul>
    <p><button type="button" class="captureFocus">[[Watch a video =bf9fc0]]</button> [[showing how the Dovenix browser extension works. =bc159c]]</p>
  </div>
  <div class="promptButtons stepActions">
    <button type="button" class="button plain back-btn captureFocus">[[Back =b99a26]]</button>
    <a class="button primary captureFocus" target="_blank" rel="noopener nofollow">[[Get Extension =be27cb]]</a>
    <button type="button" class="button not-now dovenix-onboarding-forward-action captureFocus">[[Continue =b7a0a4]]</button>
  </div>`;

function currentBrowser(): ExtensionBrowser {
  return isFirefox ? "FIREFOX" : isEdge ? "EDGE" : "CHROME";
}

/**
 * Each `open()` builds a new frame from the markup, binds its buttons and shows it in a dialog.
 * The buttons end in `close()`, which hands the result to whoever called `waitForClose()`, or in
 * `#answer()`, which tells the server without holding up the page.
 */
class Recommender {
  #options: RecommenderOptions = {};
  #dialog: Dialog | undefined;
  #frame = makeElement("section");
  /**
   * True from the start if the earlier answer was "accept". It keeps the continue button from
   * sending "decline" after an acceptance.
   */
  #isAccepted = false;
  #notifyClosed: ((result: RecommenderResult) => void) | undefined;

  async open(options: RecommenderOptions = {}): Promise<void> {
    // Takes down a dialog that is still open, but leaves a pending `waitForClose()` unresolved, so
    // that it isn't told of a closing that is just a replacement.
    this.close(true);
    const {
      browser = currentBrowser(),
      initialAnswer,
      isDialog = false,
      playsVideo = false,
      progressElement,
    } = options;
    this.#options = options;
    this.#isAccepted = initialAnswer === "accept";
    this.#frame = makeElement("section", "onboardModel");
    this.#frame.innerHTML = translateHtml(MARKUP);
    this.#prepareVideo();
    const shop = this.#part<HTMLAnchorElement>("a.primary");
    const address = outsideLink(browser);
    // Without a shop address for this browser, the link is hidden, and the rest of the dialog
    // still works.
    shop.hidden = !address;
    if (address) shop.href = address;
    this.#part(".not-now").hidden = isDialog;
    this.#bind();
    if (progressElement) this.#part("h2").after(progressElement);

    // `close()` clears `#dialog` before it closes the dialog, so this comparison fails for
    // closings that the class started itself. Without it, a result such as "forward" could be
    // overtaken by "back", or a replaced dialog could close its successor.
    const onClose = () => dialog === this.#dialog && this.close(false, { action: "back" });
    const dialog = isDialog ? new Dialog(this.#frame, { onClose }) : makeEntranceDialog(this.#frame, { onClose });
    dialog.backdrop.id = "extension-recommender";
    this.#dialog = dialog;
    // The focus has to go to a visible button. Without a shop link that is the back button in a
    // separate dialog, where the continue button is hidden, and the continue button in the
    // onboarding.
    dialog.firstFocus = address ? shop : this.#part(isDialog ? ".back-btn" : ".not-now");
    dialog.open();
    // Runs after the dialog has opened, because `#showView()` moves the focus to a button inside
    // it.
    if (playsVideo) this.#showVideo();
  }

  /** Resolves when the dialog closes the next time. */
  waitForClose(): Promise<RecommenderResult> {
    return new Promise((resolve) => {
      // There is room for one waiter: a second call before the closing replaces the first
      // resolver.
      this.#notifyClosed = resolve;
    });
  }

  /**
   * The field is cleared before the dialog closes, so that its `onClose` doesn't lead back here.
   * Calling this with nothing open does no harm: the pause and the close are skipped, and a
   * waiter, if there is one, gets the result.
   */
  close(keepsWaiting = false, result: RecommenderResult = {}): void {
    const dialog = this.#dialog;
    this.#dialog = undefined;
    this.#frame.querySelector("video")?.pause();
    dialog?.close();
    if (keepsWaiting) return;
    this.#notifyClosed?.(result);
    this.#notifyClosed = undefined;
  }

  /**
   * Looks in the current frame. The assertion holds as long as the selectors used here match the
   * markup, so change both together.
   */
  #part<Part extends HTMLElement>(selector: string): Part {
    return this.#frame.querySelector<Part>(selector)!;
  }

  /** Without a video, remove the button for it. */
  #prepareVideo(): void {
    const address = outsideLink("EXTENSION_VIDEO");
    const video = this.#part<HTMLVideoElement>("video");
    this.#part(".view-read-more p:last-child").hidden = !address;
    // Without an address `src` stays empty, which is what `#showVideo()` checks.
    if (address) video.src = address;
    if (this.#options.poster) video.poster = this.#options.poster;
  }

  /**
   * The listeners belong to the frame that `open()` has just made, so opening again doesn't add
   * them twice.
   */
  #bind(): void {
    const onClick = (selector: string, action: () => unknown) =>
      this.#part(selector).addEventListener("click", () => void action());
    onClick(".view-read-more button", () => this.#showVideo());
    onClick(".view-watch-video button", () => {
      this.#part<HTMLVideoElement>("video").pause();
      this.#showView(".view-read-more");
    });
    onClick(".back-btn", () => this.close(false, { action: "back" }));
    onClick("a.primary", async () => {
      // Set before the wait, so that pressing the continue button while `onAccept` is still
      // running doesn't count as declining. The link's own navigation isn't prevented, and the
      // dialog stays open behind the new tab.
      this.#isAccepted = true;
      await this.#options.onAccept?.();
      this.#answer("accept");
    });
    onClick(".not-now", async () => {
      if (!this.#isAccepted) {
        await this.#options.onDecline?.();
        this.#answer("decline");
      }
      // Closing waits for `onDecline`, but not for the server's reply to the answer.
      this.close(false, { action: "forward" });
    });
  }

  #showView(shown: ".view-read-more" | ".view-watch-video"): void {
    // The view is unhidden before its button gets the focus, because a hidden button can't take
    // it.
    for (const view of [".view-read-more", ".view-watch-video"]) this.#part(view).hidden = view !== shown;
    this.#part(`${shown} button`).focus();
  }

  #showVideo(): void {
    const video = this.#part<HTMLVideoElement>("video");
    if (!video.src) return;
    this.#showView(".view-watch-video");
    // Browsers may reject `play()` without a user gesture. The video has controls, so the user can
    // still start it.
    video.play().catch(() => console.warn("Extension video needs player activation."));
  }

  #answer(answer: RecommendationAnswer): void {
    callProcedure("extension_recommendation", { answer }, { ofAccount: true }).catch((error: unknown) => {
      console.warn("The answer about the extension could not be sent.", error);
    });
  }
}

/** The only instance of the page */
export const ExtensionRecommender = new Recommender();
