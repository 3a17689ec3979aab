/**
 * `EncryptionConversionView`: shows the conversion of the account from the first to the last item, and keeps the user
 * on the page. It is opened after a change of the account's key, and by pages that find an unfinished conversion.
 */
import "./conversion-view.css";
import type { ConversionRecord } from "../../../shared/protocol/index.ts";
import { q } from "../../core/q/index.ts";
import { currentLanguage, lang, translateHtml } from "../../core/texts/index.ts";
import { animateCount, Dialog, fill } from "../../core/ui/index.ts";
import { setDesktopWorking } from "../../desktop/index.ts";
import { account, isOn } from "../../server/state/index.ts";
import { allowRouteChanges, blockRouteChangesWhileEncrypting, writeSecurityMarker } from "../keys/encryption-state.ts";
import { hasIconToConvert, ownItems } from "./conversion-queue.ts";
import { type ConversionDisplay, ConversionRun } from "./conversion-run.ts";
import type { ConversionFailedItem } from "./failed-item.ts";

const BUTTON = 'type="button" class="button captureFocus';

const PROGRESS = `
  <h2></h2>
  <p class="conversionStatus"></p>
  <div class="progress" role="progressbar" aria-labelledby="conversionTitle" aria-valuemin="0" aria-valuemax="100">
    <div class="progress-bar"></div>
  </div>
  <p class="progressText"></p>
  <div class="promptButtons">
    <button ${BUTTON} cancelConversion" hidden>[[Cancel =b4995d]]</button>
    <button ${BUTTON} pauseConversion" hidden></button>
  </div>`;

const FAILURE = `
  <h2></h2>
  <div class="conversionItem"><strong translate="no"></strong><p class="conversionItemUrl" translate="no"></p></div>
  <p class="conversionLimitDetails fieldHint"></p>
  <div class="promptButtons conversionFailure">
    <button ${BUTTON} cancelConversion" hidden>[[Cancel =b4995d]]</button>
    <button ${BUTTON} skipItem">[[Skip … =encv1s]]</button>
    <button ${BUTTON} primary retryConversion">[[Try again =encv2t]]</button>
  </div>`;

const SKIP = `
  <h2>[[Delete this bookmark? =encv3d]]</h2>
  <div class="conversionItem"><strong translate="no"></strong><p class="conversionItemUrl" translate="no"></p></div>
  <p class="skipConfirmation fieldHint">[[Skipping deletes it permanently. All others are kept. =encv4g]]</p>
  <div class="promptButtons">
    <button ${BUTTON} keepItem">[[Back =encv5b]]</button>
    <button ${BUTTON} danger deleteItem">[[Delete and continue =encv6e]]</button>
  </div>`;

const COMPLETION = `
  <h2 id="conversionCompleteTitle"></h2>
  <p></p>
  <dl class="conversionCounts">
    <div><dt>[[Bookmarks =encv7m]]</dt><dd data-count="bookmarks"></dd></div>
    <div><dt>[[Folders =encv8f]]</dt><dd data-count="folders"></dd></div>
    <div><dt>[[Icons =encv9i]]</dt><dd data-count="icons"></dd></div>
  </dl>
  <div class="promptButtons"><button ${BUTTON} primary openBookmarks">[[Open bookmarks =encw1o]]</button></div>`;

const FAILURE_TEXTS = {
  none: "[[Nothing is lost. Please check your connection, and try again. =ency3n]]",
  decrypt: "[[None of your keys opens this item. =ency4k]]",
  refused: "[[The server didn’t accept this item. =ency5r]]",
  save: "[[This item could not be saved. Retry before deciding to skip it. =c30676]]",
} as const;

/** Heading and status while the server is working. Without a heading, the usual one stays. */
function serverTexts(phase: ConversionRecord["phase"]): [heading: string, status: string] {
  if (phase === "paused") {
    return [
      "[[Conversion paused =cvpf01]]",
      "[[Nothing is lost. Your bookmarks will wait until you continue. =encw2n]]",
    ];
  }
  if (phase === "converting")
    return ["", "[[Another window is already working on this. It continues when you hide this one. =ency6o]]"];
  const status = "[[You can hide this window. The work continues, even after a restart. =encx9h]]";
  if (phase.startsWith("prepare_")) return ["[[Preparing account protection =ad3f6f]]", status];
  if (phase.startsWith("restore_")) return ["[[Undoing the change … =ency2c]]", status];
  const cleanUp = "[[The last traces are being removed. =ency7t]]";
  return ["[[Almost done … =ency8a]]", phase.startsWith("cleanup_") ? cleanUp : status];
}

class ConversionView implements ConversionDisplay {
  #dialog: Dialog | undefined;
  #run = new ConversionRun(this);
  #frame = document.createElement("form");
  /** The markup currently shown */
  #shown = "";
  #isEncrypting = true;
  #hasCompleted = false;
  #nextAction: (() => unknown) | null = null;
  #closed: Promise<void> = Promise.resolve();
  #notifyClosed = () => {};
  /** Shows the last failure again. */
  #showFailureAgain = () => {};

  get isOpen(): boolean {
    return this.#dialog !== undefined;
  }

  /** Resolves when the conversion has ended and the user has closed the summary. */
  get closed(): Promise<void> {
    return this.#closed;
  }

  /**
   * Shows the conversion of the account, and starts or continues it. If it is already open, only checks whether a pause
   * has ended.
   */
  async open(): Promise<void> {
    blockRouteChangesWhileEncrypting();
    if (this.#dialog) {
      this.#run.look();
      return;
    }
    this.#closed = new Promise((resolve) => {
      this.#notifyClosed = resolve;
    });
    this.#nextAction = null;
    this.#hasCompleted = false;
    this.#shown = "";
    this.#frame = document.createElement("form");
    this.#frame.id = "endtoEndProcess";
    this.#frame.tabIndex = -1;
    this.#frame.addEventListener("submit", (event) => event.preventDefault());
    this.#frame.addEventListener("click", ({ detail, target }) => {
      // By the second click of a double click, the button may do the opposite, or delete a bookmark.
      if (detail < 2) void this.#press((target as Element).closest("button"));
    });
    this.setDirection(!isOn(account.settings.security?.["endToEndDecrypting"]) && account.ete_index > 0);
    this.showStart();
    this.#dialog = new Dialog(this.#frame, { closeable: false, onClose: () => this.#end() }).open();
    setDesktopWorking(true);
    writeSecurityMarker(account.hash);
    void this.#run.run();
  }

  /** Whether items are being encrypted rather than decrypted. By default, the account's state decides. */
  setDirection(encrypt: boolean): void {
    this.#isEncrypting = encrypt;
    this.#frame.classList.toggle("encrypting", encrypt);
    this.#frame.classList.toggle("decrypting", !encrypt);
  }

  /** Called when the summary is closed. */
  set_next_success_action(action: (() => unknown) | null): void {
    this.#nextAction = action;
  }

  /** Closes the summary. While a conversion is running, the view can't be closed. */
  close(): void {
    if (this.#hasCompleted) this.#dialog?.close();
  }

  showStart(): void {
    this.#showSteps();
    this.#part(".progressText").textContent = "";
    this.#setBar(0);
  }

  showRecord(conversion: ConversionRecord): void {
    const { phase, processed, total } = conversion;
    this.#showSteps(conversion);
    this.#setBar(total ? processed / total : 1);
    // A running animation would overwrite the number.
    animateCount(this.#part(".progressText"), processed, ` / ${total.toLocaleString(currentLanguage())}`, 0);
    const [heading, status] = serverTexts(phase);
    if (heading) this.#part("h2").textContent = lang(heading);
    this.#part(".conversionStatus").textContent = lang(status);
  }

  showProgress(done: number, total: number, conversion: ConversionRecord): void {
    this.#showSteps(conversion);
    this.#setBar(total ? done / total : 1);
    const suffix = this.#isEncrypting ? lang("[[encrypted =encw3e]]") : lang("[[decrypted =encw4d]]");
    // Not animated, because the next number arrives before the animation would end.
    animateCount(this.#part(".progressText"), done, ` ${suffix}`, 0);
  }

  showFailure(item: ConversionFailedItem | undefined, maySkip: boolean, mayCancel: boolean): void {
    this.#showFailureAgain = () => this.showFailure(item, maySkip, mayCancel);
    this.#fill(FAILURE);
    this.#part(".skipItem").hidden = !maySkip;
    this.#part(".cancelConversion").hidden = !mayCancel;
    this.#part("h2").textContent = item
      ? lang("[[One bookmark is holding everything up =encw5h]]")
      : lang("[[Something is holding everything up =encw6s]]");
    this.#part(".conversionLimitDetails").textContent = lang(FAILURE_TEXTS[item?.reason ?? "none"]);
    this.#nameItem(item);
    this.#focus(".retryConversion");
  }

  showCompletion(): void {
    this.#hasCompleted = true;
    this.#fill(COMPLETION);
    this.#part("h2").textContent = this.#isEncrypting
      ? lang("[[Everything is encrypted =encx1e]]")
      : lang("[[Everything is decrypted =encx2d]]");
    this.#part("p").textContent = this.#isEncrypting
      ? lang("[[From now on, only your key opens it. =encx3k]]")
      : lang("[[From now on, it opens without a key. =encx4n]]");
    const { stack } = account;
    const icons = ownItems(stack).filter((record) => record.icon && !hasIconToConvert(record)).length;
    // Shortcuts on the quick bar are encrypted too, but aren't counted.
    const [bookmarks, folders] = account.calculateBookmarkTotals(stack, stack[0], 0, 0, 0);
    for (const [name, count] of Object.entries({ bookmarks, folders, icons })) {
      this.#part(`[data-count="${name}"]`).textContent = count.toLocaleString(currentLanguage());
    }
    this.#focus(".openBookmarks");
  }

  /** Shows the progress bar, the number, and the available actions. */
  #showSteps(conversion?: ConversionRecord): void {
    const isNew = this.#fill(PROGRESS);
    const isPaused = conversion?.phase === "paused";
    const cancel = this.#part(".cancelConversion");
    const pause = this.#part(".pauseConversion");
    cancel.hidden = !conversion?.may_cancel;
    pause.hidden = !isPaused && !conversion?.may_pause;
    pause.textContent = isPaused ? lang("[[Continue =encx5g]]") : lang("[[Pause =encx6p]]");
    pause.classList.toggle("primary", isPaused);
    this.#part("h2").textContent = this.#isEncrypting
      ? lang("[[Encrypting your bookmarks =encx7e]]")
      : lang("[[Decrypting your bookmarks =encx8d]]");
    this.#part(".conversionStatus").textContent = lang(
      "[[You can hide this window. The work continues, even after a restart. =encx9h]]",
    );
    if (isNew || !this.#frame.contains(document.activeElement)) {
      this.#focus(isPaused ? ".pauseConversion" : ".cancelConversion");
    }
  }

  /** Shows the markup. Returns false if it is already shown. */
  #fill(markup: string): boolean {
    if (this.#shown === markup) return false;
    this.#shown = markup;
    this.#frame.innerHTML = translateHtml(markup);
    const heading = this.#part("h2");
    heading.id ||= "conversionTitle";
    this.#dialog?.backdrop.setAttribute("aria-labelledby", heading.id);
    return true;
  }

  #setBar(share: number): void {
    const percent = Math.min(100, Math.floor(100 * share));
    this.#part(".progress").ariaValueNow = String(percent);
    this.#part(".progress-bar").style.width = `${percent}%`;
  }

  #nameItem(item: ConversionFailedItem | undefined): void {
    this.#part(".conversionItem").hidden = !item;
    if (!item) return;
    const { name, stack_id, url } = item;
    this.#part(".conversionItem strong").textContent =
      name || url || fill(lang("[[Bookmark number {number} =ency1n]]"), { number: stack_id });
    this.#part(".conversionItemUrl").textContent = name && url !== name ? url : "";
  }

  /** Focuses a button, or the dialog while the button is hidden. */
  #focus(selector: string): void {
    if (!this.#dialog) return;
    const button = this.#part(selector);
    // Screen readers don't read the dialog's new name while the focus stays in the dialog.
    button.setAttribute("aria-describedby", this.#part("h2").id);
    const target = button.hidden ? this.#frame : button;
    this.#dialog.firstFocus = target;
    q(target).smartFocus({ preventScroll: true });
  }

  async #press(button: HTMLButtonElement | null): Promise<void> {
    if (!button) return;
    const is = (name: string) => button.classList.contains(name);
    if (is("retryConversion")) this.#run.retry();
    else if (is("skipItem")) this.#askToSkip();
    else if (is("keepItem")) this.#showFailureAgain();
    else if (is("openBookmarks")) this.close();
    else {
      const buttons = this.#frame.querySelectorAll<HTMLButtonElement>("button");
      for (const each of buttons) each.disabled = true;
      if (is("cancelConversion")) {
        this.#part("h2").textContent = lang("[[Undoing the change … =ency2c]]");
        await this.#run.cancel();
      } else if (is("pauseConversion")) await this.#run.togglePause();
      else await this.#run.skipFailedItem();
      for (const each of buttons) each.disabled = false;
      // It lost the focus when it was disabled.
      if (button.isConnected && !button.hidden) q(button).smartFocus({ preventScroll: true });
    }
  }

  #askToSkip(): void {
    const [name, url] = ["strong", ".conversionItemUrl"].map((part) => this.#part(part).textContent);
    this.#fill(SKIP);
    this.#part("strong").textContent = name!;
    this.#part(".conversionItemUrl").textContent = url!;
    this.#focus(".keepItem");
  }

  #end(): void {
    this.#dialog = undefined;
    this.#run.end();
    allowRouteChanges();
    setDesktopWorking(false);
    this.#notifyClosed();
    this.#nextAction?.();
  }

  #part(selector: string): HTMLElement {
    return this.#frame.querySelector<HTMLElement>(selector)!;
  }
}

/** The only instance of the page */
export const EncryptionConversionView = new ConversionView();
