/**
 * `EncryptionChoiceDialog`, the step of the onboarding in which the user chooses whether to encrypt the account. It
 * also asks for the password and the key. The onboarding opens it and handles the result.
 */
import "./choice-dialog.css";
import { makeEntranceDialog } from "../../core/public-entrance-header/index.ts";
import { q } from "../../core/q/index.ts";
import { translateHtml } from "../../core/texts/index.ts";
import type { Dialog } from "../../core/ui/index.ts";
import { account, saveSetting } from "../../server/state/index.ts";
import { askAccountPassword } from "../switching/ask-account-password.ts";
import { EncryptionKeyDialog } from "./key-dialog.ts";

export type EncryptionChoice = "standard" | "e2ee";

/** How the dialog was closed. "left": encryption was preset, but the user doesn't want it after all. */
export interface EncryptionChoiceResult {
  action?: "back" | "forward" | "completed" | "left";
}

export interface EncryptionChoiceOptions {
  /** Called with whether the account is encrypted. If it returns false, the dialog stays open. */
  onComplete?(isEncrypted: boolean): unknown;
  /** Adds a back button. */
  onBack?(): unknown;
  /** Called whenever the user selects an option. */
  onChoiceChange?(choice: EncryptionChoice): unknown;
  initialChoice?: EncryptionChoice | undefined;
  /** Whether the account is already encrypted */
  e2eeEnabled?: boolean;
  /** The progress of the onboarding */
  progressElement?: HTMLElement | null;
  /**
   * The choice has already been made. The dialog only asks for password and key when `startEncryptionSetup` is called.
   */
  presetOnly?: boolean;
  /** Whether the dialog is still wanted */
  isCurrent?(): boolean;
}

const card = (choice: EncryptionChoice, icon: string, name: string, text: string) => `
  <button type="button" class="choice-card captureFocus" data-choice="${choice}" aria-pressed="false">
    <svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="${icon}" /></svg><strong>${name}</strong><p>${text}</p>
  </button>`;

const OPEN_LOCK = "M5 11h14a2 2 0 0 1 2 2v7a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2v-7a2 2 0 0 1 2-2zM7 11V7a5 5 0 0 1 9.9-1";
const KEY =
  "M2.586 17.414A2 2 0 0 0 2 18.828V21a1 1 0 0 0 1 1h3a1 1 0 0 0 1-1v-1a1 1 0 0 1 1-1h1a1 1 0 0 0 1-1v-1a1 1 0 0 1 1-1h.172a2 2 0 0 0 1.414-.586l.814-.814a6.5 6.5 0 1 0-4-4zM16.5 7.5h.01";

const MARKUP = `
  <h1 class="entranceTitle">[[Encrypt them with your own key? =enccht]]</h1>
  <p class="entranceText">[[Then even our server can’t read a word. =encchi]]</p>
  ${card(
    "standard",
    OPEN_LOCK,
    "[[No key =encchs]]",
    "[[We keep them safe, and can help when you forget your password. =encchh]]",
  )}
  ${card(
    "e2ee",
    KEY,
    "[[My own key =encche]]",
    "[[Nobody can restore it: if you lose the key, you lose your bookmarks. =encchl]]",
  )}
  <div class="stepActions">
    <button type="button" class="button plain back-btn captureFocus">[[Back =b99a26]]</button>
    <button type="button" class="button primary captureFocus">[[Continue =d6a302]]</button>
  </div>`;

class ChoiceDialog {
  /** The dialog's outermost element while it is open */
  template: HTMLElement | undefined;
  /** Whether the password or the key is being asked for, or the account is being converted */
  encryptionActive = false;
  selectedChoice: EncryptionChoice | undefined;
  #options: EncryptionChoiceOptions = {};
  #dialog: Dialog | undefined;
  #frame = document.createElement("section");
  #isBusy = false;
  #notifyClosed: ((result: EncryptionChoiceResult) => void) | undefined;

  async open(options: EncryptionChoiceOptions = {}): Promise<void> {
    if (options.isCurrent?.() === false) return;
    this.close(true);
    const { e2eeEnabled, initialChoice, onBack, presetOnly, progressElement } = options;
    this.#options = options;
    this.encryptionActive = false;
    this.#frame = document.createElement("section");
    this.#frame.innerHTML = translateHtml(MARKUP);
    for (const card of this.#cards) {
      card.addEventListener("click", ({ detail }) => {
        const choice = card.dataset["choice"] as EncryptionChoice;
        // `detail` is 0 for the keyboard: pressing Enter on the selected card continues.
        void (detail === 0 && choice === this.selectedChoice ? this.#continue() : this.selectChoice(choice));
      });
    }
    this.#part(".primary").addEventListener("click", () => void this.#continue());
    const back = this.#part(".back-btn");
    back.hidden = !onBack;
    back.addEventListener("click", () => void this.#goBack());
    const dialog = makeEntranceDialog(this.#frame, { onClose: () => dialog === this.#dialog && this.close() });
    if (progressElement) this.#part("h1").before(progressElement);
    dialog.backdrop.id = "e2eeOnboardChoice";
    dialog.backdrop.hidden = presetOnly === true;
    this.#dialog = dialog;
    this.template = dialog.backdrop;
    this.resetSelection();
    await this.selectChoice(initialChoice ?? (e2eeEnabled ? "e2ee" : "standard"), false);
    dialog.firstFocus = this.#part('.choice-card[aria-pressed="true"]');
    dialog.mainButton = this.#part(".primary");
    dialog.open();
  }

  /** Asks for password and key without showing the choice. */
  async startEncryptionSetup(): Promise<void> {
    if (!(await account.mayTurnOnEncryption())) await this.#returnToChoice();
    else if (this.#isCurrent) await this.#setUp();
  }

  /** Selects a card. Unless `notify` is false, calls `onChoiceChange`. */
  async selectChoice(choice: EncryptionChoice, notify = true): Promise<void> {
    this.#setBusy(false);
    this.selectedChoice = choice;
    for (const card of this.#cards) {
      const isChosen = card.dataset["choice"] === choice;
      card.ariaPressed = String(isChosen);
      card.classList.toggle("selected", isChosen);
    }
    this.#continueButton.disabled = false;
    if (notify) await this.#options.onChoiceChange?.(choice);
  }

  /** Deselects both cards. */
  resetSelection(): void {
    this.#setBusy(false);
    this.selectedChoice = undefined;
    for (const card of this.#cards) {
      card.ariaPressed = "false";
      card.classList.remove("selected");
    }
    this.#continueButton.disabled = true;
  }

  /** Resolves when the dialog closes the next time, unless it closes silently. */
  waitForClose(): Promise<EncryptionChoiceResult> {
    return new Promise((resolve) => {
      this.#notifyClosed = resolve;
    });
  }

  close(silently = false, result: EncryptionChoiceResult = {}): void {
    const dialog = this.#dialog;
    this.#dialog = undefined;
    this.template = undefined;
    this.encryptionActive = false;
    this.#options = {};
    dialog?.close();
    if (silently) return;
    const tell = this.#notifyClosed;
    this.#notifyClosed = undefined;
    tell?.(result);
  }

  get #isCurrent(): boolean {
    return this.#dialog !== undefined && this.#options.isCurrent?.() !== false;
  }

  get #cards(): NodeListOf<HTMLElement> {
    return this.#frame.querySelectorAll<HTMLElement>(".choice-card");
  }

  get #continueButton(): HTMLButtonElement {
    return this.#part<HTMLButtonElement>(".primary");
  }

  #part<Part extends HTMLElement>(selector: string): Part {
    return this.#frame.querySelector<Part>(selector)!;
  }

  #setBusy(isBusy: boolean): void {
    if (isBusy === this.#isBusy) return;
    this.#isBusy = isBusy;
    const button = q(this.#continueButton as HTMLElement);
    if (isBusy) button.buttonLoading();
    else button.buttonStopLoading();
  }

  async #goBack(): Promise<void> {
    const dialog = this.#dialog;
    await this.#options.onBack?.();
    if (dialog === this.#dialog) this.close(false, { action: "back" });
  }

  async #continue(): Promise<void> {
    const choice = this.selectedChoice;
    if (!choice || this.#isBusy) return;
    const isEncrypted = this.#options.e2eeEnabled === true;
    this.#setBusy(true);
    try {
      if (choice === "e2ee" && !isEncrypted) {
        const mayEncrypt = await account.mayTurnOnEncryption();
        if (mayEncrypt && this.#isCurrent) await this.#setUp();
      } else await this.#complete(choice === "e2ee", choice === "standard" && isEncrypted ? "forward" : "completed");
    } catch (error) {
      console.error("The choice of encryption could not be completed.", error);
    } finally {
      this.#setBusy(false);
    }
  }

  /**
   * Saves the choice, and closes the dialog unless the caller wants it to stay open. Resolves with whether it has
   * closed.
   */
  async #complete(isEncrypted: boolean, action: "forward" | "completed"): Promise<boolean> {
    const dialog = this.#dialog;
    void saveSetting("encryptionChosen", 1);
    if ((await this.#options.onComplete?.(isEncrypted)) === false) return false;
    if (dialog === this.#dialog) this.close(false, { action });
    return true;
  }

  /** Asks for the password and the key, then converts the account. */
  async #setUp(): Promise<void> {
    const dialog = this.#dialog!;
    this.encryptionActive = true;
    dialog.backdrop.hidden = true;
    const password = await askAccountPassword("[[Enter your account password to choose an encryption key. =encpwn]]");
    if (dialog !== this.#dialog || !this.#isCurrent) return;
    if (password === undefined) {
      await this.#returnToChoice();
      return;
    }
    await EncryptionKeyDialog.open(password);
    EncryptionKeyDialog.set_next_failure_action(() => this.#returnToChoice());
    EncryptionKeyDialog.set_next_success_action(async () => {
      this.encryptionActive = false;
      if (dialog !== this.#dialog || !this.#isCurrent) return;
      if (!(await this.#complete(true, "completed"))) await this.#returnToChoice();
    });
  }

  async #returnToChoice(): Promise<void> {
    this.encryptionActive = false;
    if (!this.#isCurrent) return;
    const dialog = this.#dialog!;
    const { onBack, presetOnly } = this.#options;
    if (presetOnly) {
      await onBack?.();
      if (dialog === this.#dialog) this.close(false, { action: "left" });
      return;
    }
    dialog.backdrop.hidden = false;
    q(this.#continueButton as HTMLElement).smartFocus();
  }
}

/** The only instance of the page */
export const EncryptionChoiceDialog = new ChoiceDialog();
