/**
 * Asks experienced users how they like the application and what could be better. If they like it a lot, invites them to
 * write a public review, provided that the build knows a place for that. The manager page loads it when it is time to
 * ask.
 */
import "./feedback-collector.css";
import type { FeedbackPromptRecord, LoadAnswer, ProcedureName } from "../../../shared/protocol/index.ts";
import { type OutsidePlace, outsideLink } from "../../core/addresses/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { showHardMessage, showSoftMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { lang, translateHtml } from "../../core/texts/index.ts";
import { Dialog, fill, installButtonLoader, installTextarea, makeElement, makeGlyph } from "../../core/ui/index.ts";
import { callProcedure } from "../../server/requests/index.ts";
import { feedbackPromptStep, isFeedbackPromptComplete } from "./feedback-schedule.ts";

/**
 * The highest rating. It also decides the path: 5 hides the reason field and leads to the
 * invitation to review, while 1 to 4 ask for a reason and end with the thanks.
 */
const BEST = 5;
const STAR = "m12 3 2.7 5.6 6.1.8-4.500 4.300 1.100 6.100L12 16.900l-5.400 2.900 1.100-6.100L3.200 9.400l6.100-.8z";

/** Sites for reviews. The last one is for sharing instead of reviewing. */
const REVIEW_SITES: readonly { name: string; place: OutsidePlace; isShared?: true }[] = [
  { name: "g2", place: "REVIEW_G2" },
  { name: "capterra", place: "REVIEW_CAPTERRA" },
  { name: "trustpilot", place: "REVIEW_TRUSTPILOT" },
  { name: "facebook", place: "FACEBOOK", isShared: true },
];

/**
 * Both steps are in one frame. The second stays hidden until `askForReview()` swaps them.
 */
const MARKUP = `
  <div class="feedback-rating">
    <h2>[[How do you like Dovenix? =fbhlik]]</h2>
    <div class="feedback-stars" role="group" aria-label="[[Your rating =fbrate]]"></div>
    <label class="feedback-reason" hidden>
      <span class="fieldHint">[[What would make it better? =fbbett]]</span>
      <textarea class="reason textInputBox captureFocus" maxlength="5000" rows="3"></textarea>
    </label>
    <div class="promptButtons">
      <button type="button" class="button not-now captureFocus">[[Not Now =ae7vma]]</button>
      <button type="button" class="button primary captureFocus" disabled>[[Send =fbsend]]</button>
    </div>
  </div>
  <div class="feedback-review" hidden>
    <h2>[[Would you tell others? =fbtell]]</h2>
    <p>[[A few words from you help others find Dovenix. =fbword]]</p>
    <p class="review-g2 fieldHint" hidden>[[You’ll need to sign in there first. =fbsign]]</p>
    <div class="promptButtons">
      <button type="button" class="button not-now captureFocus">[[Not Now =ae7vma]]</button>
      <a class="button primary review-link captureFocus" target="_blank" rel="noopener">[[Write a review =fbwrit]]</a>
      <a class="button primary share-bar captureFocus" target="_blank" rel="noopener">[[Recommend it =fbreco]]</a>
    </div>
  </div>`;

/** These requests aren't awaited. */
function tell<Name extends ProcedureName>(...[name, fields]: Parameters<typeof callProcedure<Name>>): void {
  // A failure is just logged, so callers can go on closing the dialog without waiting.
  callProcedure(name, fields, { ofAccount: true }).catch((error: unknown) => {
    console.warn("An answer about feedback could not be sent.", error);
  });
}

/**
 * A click on a star goes through `#rate()`, which enables the button for `#send()`. After a
 * successful request, `#send()` either closes the dialog or calls `askForReview()`. Dismissing the
 * dialog reports a postponement instead.
 */
class Collector {
  /**
   * After `open()` this is the `settings.onboard` object itself, not a copy, so changes to `time`
   * and `done` are also seen by others that hold these settings.
   */
  #record: FeedbackPromptRecord = {};
  #dialog: Dialog | undefined;
  #frame = makeElement("section");
  /**
   * 0 means that no star has been chosen yet, and `#send()` refuses it.
   */
  #stars = 0;
  /** The review site that is shown */
  #engaged: string | undefined;
  #notifyClosed: (() => void) | undefined;

  async open({ settings }: Pick<LoadAnswer, "settings">): Promise<void> {
    // Opening again while the dialog is shown keeps it, with the rating and text entered so far.
    if (this.#dialog) return;
    installButtonLoader();
    installTextarea();
    this.#record = settings.onboard;
    this.#stars = 0;
    this.#engaged = undefined;
    this.#frame = makeElement("section", "feedback-collector");
    this.#frame.innerHTML = translateHtml(MARKUP);
    this.#bind();
    const dialog = new Dialog(this.#frame, {
      onDismiss: () => this.#postpone(),
      // `close()` clears `#dialog` first, so this does nothing when the closing began there.
      onClose: () => dialog === this.#dialog && this.close(),
    });
    this.#dialog = dialog;
    dialog.firstFocus = this.#part(".feedback-star");
    dialog.mainButton = this.#part(".feedback-rating .primary");
    dialog.open();
    // In the last interval there is no further step to move to. The time is set to now, in whole
    // seconds, so that the same wait is counted again from this showing.
    if (!isFeedbackPromptComplete(this.#record)) return;
    this.#record.time = Math.floor(Date.now() / 1000);
    tell("send_feedback_restart", {});
  }

  /** Resolves when the dialog closes the next time. */
  waitForClose(): Promise<void> {
    return new Promise((resolve) => {
      this.#notifyClosed = resolve;
    });
  }

  close(keepsWaiting = false): void {
    const dialog = this.#dialog;
    // Cleared before the dialog closes, which keeps `onClose` from calling `close()` a second
    // time. A request still running in `#send()` also notices the change.
    this.#dialog = undefined;
    dialog?.close();
    if (keepsWaiting) return;
    this.#notifyClosed?.();
    this.#notifyClosed = undefined;
  }

  /** Suggests one of the review sites configured in this build. If there are none, the thanks are the last step. */
  askForReview(): void {
    // Keeps the sites that have an address in this build, each together with that address.
    const sites = REVIEW_SITES.flatMap((site) => {
      const address = outsideLink(site.place);
      return address ? [{ ...site, address }] : [];
    });
    // With three sites, a random 0.7 gives floor(2.1) = 2, the last one. With none, the index is 0
    // and the result is undefined, which the next check handles.
    const site = sites[Math.floor(Math.random() * sites.length)];
    if (!site) {
      this.close();
      return;
    }
    // From here on, a postponement or a click on the link reports this site's name.
    this.#engaged = site.name;
    this.#part(".feedback-rating").hidden = true;
    this.#part(".feedback-review").hidden = false;
    this.#part(".review-g2").hidden = site.name !== "g2";
    const [link, other] = [".review-link", ".share-bar"].map((name) => this.#part<HTMLAnchorElement>(name));
    const shown = site.isShared ? other! : link!;
    // Both links start out visible, so the one that doesn't fit the site has to be hidden.
    (site.isShared ? link! : other!).hidden = true;
    shown.href = site.address;
    // The previous main button was the one for sending, which is now in the hidden step.
    this.#dialog!.mainButton = shown;
    q(shown as HTMLElement).smartFocus();
  }

  #part<Part extends HTMLElement>(selector: string): Part {
    return this.#frame.querySelector<Part>(selector)!;
  }

  #bind(): void {
    const stars = this.#part(".feedback-stars");
    // The order matters: `#rate()` derives each star's value from its position.
    for (let value = 1; value <= BEST; value++) {
      const star = makeElement("button", "feedback-star captureFocus");
      star.type = "button";
      star.ariaPressed = "false";
      star.ariaLabel =
        value === 1 ? lang("[[1 star =fbstr1]]") : fill(lang("[[{count} stars =fbstrs]]"), { count: value });
      star.append(makeGlyph(STAR));
      star.addEventListener("pointerenter", () => this.#light("hover", value));
      star.addEventListener("click", () => this.#rate(value));
      stars.append(star);
    }
    // Listens on the whole group, so that moving from one star to the next doesn't clear the
    // highlight in between.
    stars.addEventListener("pointerleave", () => this.#light("hover", 0));
    q(this.#part("textarea")).textarea();
    this.#part(".feedback-rating .primary").addEventListener("click", () => void this.#send());
    // There is one such button in each step. Both dismiss rather than close, so that the
    // postponement is reported.
    for (const button of this.#frame.querySelectorAll(".not-now")) {
      button.addEventListener("click", () => this.#dialog?.dismiss());
    }
    for (const link of this.#frame.querySelectorAll("a")) {
      link.addEventListener("click", () => {
        tell("send_feedback_review", { engaged: this.#engaged });
        // Closes without dismissing, since following the link isn't a postponement. The link
        // itself opens in a new tab.
        this.close();
      });
    }
  }

  /** Highlights this many stars, for the pointer or for the selected rating. */
  #light(kind: "hover" | "click", value: number): void {
    const { classList } = this.#frame;
    // Sets at most one class of this kind. For "hover" and 3, `hover-rating-3` is added and the
    // other four are removed; 0 removes all five.
    for (let other = 1; other <= BEST; other++) classList.toggle(`${kind}-rating-${other}`, other === value);
    if (kind === "hover") classList.toggle("is-rating-hovered", value > 0);
  }

  #rate(value: number): void {
    this.#stars = value;
    this.#light("click", value);
    for (const [index, star] of [...this.#frame.querySelectorAll(".feedback-star")].entries()) {
      // The chosen star alone counts as pressed, not those before it: for a rating of 4 that is
      // the one at index 3.
      star.ariaPressed = String(index + 1 === value);
    }
    this.#part<HTMLButtonElement>(".feedback-rating .primary").disabled = false;
    this.#part(".feedback-reason").hidden = value === BEST;
  }

  async #send(): Promise<void> {
    const dialog = this.#dialog;
    const reason = this.#part<HTMLTextAreaElement>("textarea.reason");
    const button = q(this.#part(".feedback-rating .primary"));
    // Stops a second request while the first is under way, which the loading class on the button
    // shows.
    if (!this.#stars || button.hasClass("buttonLoading")) return;
    button.buttonLoading();
    try {
      // A reason typed before the user changed to five stars is still in the hidden field, so it
      // is left out here.
      const fields = { stars: this.#stars, reason: this.#stars < BEST ? reason.value : "" };
      await callProcedure("send_feedback", fields, { ofAccount: true });
    } catch (error) {
      // A canceled request ends quietly. The `finally` block still frees the button on this path
      // and after a failure, and the rating and text stay for another try.
      if (codeOf(error) === REQUEST_CANCELED) return;
      console.warn("The feedback could not be sent.", error);
      showHardMessage(lang("[[Your feedback could not be sent. Please try again. =fbfail]]"));
      return;
    } finally {
      button.buttonStopLoading();
    }
    // The dialog was closed or replaced during the request, so neither the thanks nor the next
    // step belongs to what is on the page now.
    if (dialog !== this.#dialog) return;
    // With this set, `isFeedbackPromptDue()` returns false for the record.
    this.#record.done = 1;
    reason.value = "";
    showSoftMessage(lang("[[Thanks for the feedback! =bd845a]]"));
    if (this.#stars === BEST) this.askForReview();
    else this.close();
  }

  /** After an answer, the server doesn't ask again. */
  #postpone(): void {
    // The count is what the record holds before this dismissal: 0 with neither step nor time, 1
    // with just a time. The site is undefined unless the invitation to review was reached.
    tell("send_feedback_not_now", { dismissal_count: feedbackPromptStep(this.#record), engaged: this.#engaged });
  }
}

/** The only instance of the page */
export const FeedbackCollector = new Collector();
