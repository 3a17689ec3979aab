/**
 * The dialog for choosing what may happen automatically, with the same lines as the settings. In the onboarding it
 * replaces the page, otherwise it is a normal dialog.
 */
import "./privacy-dialog.css";
import { getScriptBookmarkSettings, setScriptBookmarkSetting } from "../../bookmarks/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { makeEntranceDialog } from "../../core/public-entrance-header/index.ts";
import { type QChain, q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import {
  addSwitchRow,
  Dialog,
  installButtonLoader,
  installXyselect,
  makeElement,
  type SettingsText,
} from "../../core/ui/index.ts";
import {
  account,
  PRIVACY_CHOICES,
  type PrivacyChoice,
  type PrivacyDialog,
  type PrivacyDialogOptions,
  type PrivacyDialogResult,
  type PrivacySelections,
  saveSetting,
  sendSettings,
} from "../../server/state/index.ts";
import { startingSelections } from "./privacy-selections.ts";

const LINES: Record<PrivacyChoice, SettingsText & { id: string }> = {
  proxy: {
    id: "e2eeProxy",
    name: "[[Fetch titles and icons =stfetc]]",
    hint: "[[Our server reads the pages you save. =stfeth]]",
  },
  mediaEmbed: {
    id: "e2eeMediaEmbed",
    name: "[[Third-party widgets =stmedi]]",
    hint: "[[Their providers can see what you watch and may set cookies. =stmedh]]",
  },
  javascriptBookmarksEnabled: { id: "e2eeJavascriptBookmarks", name: "[[Run my script bookmarks =stscro]]" },
  javascriptPublicCollectionBookmarksEnabled: {
    id: "e2eeJavascriptPublicBookmarks",
    name: "[[Run those in public collections =stscrp]]",
    hint: "[[Only if you trust who made them. =stscrh]]",
  },
  reminders: { id: "e2eeReminders", name: "[[Reminders =stremi]]" },
};

class PrivacySettingsDialog implements PrivacyDialog {
  selections = Object.fromEntries(PRIVACY_CHOICES.map((choice) => [choice, 0])) as PrivacySelections;
  template: QChain = q();
  #options: PrivacyDialogOptions = {};
  #dialog: Dialog | undefined;
  #isSaving = false;
  #notifyClosed: ((result: PrivacyDialogResult) => void) | undefined;

  async open(options: PrivacyDialogOptions = {}): Promise<void> {
    if (options.isCurrent?.() === false) return;
    this.close(true);
    installXyselect();
    installButtonLoader();
    const isStep = options.mode === "onboarding";
    const isEncrypted = options.mode === "e2ee" || options.e2eeEnabled === true;
    this.#options = options;
    this.#isSaving = false;
    this.selections = startingSelections({
      isEncrypted,
      initialSelections: options.initialSelections,
      config: account.settings.config,
      scripts: getScriptBookmarkSettings(),
    });
    const frame = this.#build(isStep, isEncrypted);
    const onClose = () => void this.#leave(dialog);
    const dialog = isStep ? makeEntranceDialog(frame, { onClose }) : new Dialog(frame, { onClose });
    dialog.backdrop.id = "privacySettings";
    dialog.backdrop.classList.toggle("mode-onboard", isStep);
    dialog.firstFocus = dialog.frame.querySelector<HTMLElement>("._xyselect-handle")!;
    this.#dialog = dialog;
    this.template = q(dialog.backdrop);
    dialog.open();
  }

  waitForClose(): Promise<PrivacyDialogResult> {
    return new Promise((resolve) => {
      this.#notifyClosed = resolve;
    });
  }

  close(silently = false, result: PrivacyDialogResult = {}): void {
    const dialog = this.#dialog;
    this.#forget();
    dialog?.close();
    if (!silently) this.#tell(result);
  }

  /** Discards the options of the dialog when it closes. */
  #forget(): void {
    this.#dialog = undefined;
    this.#options = {};
  }

  #tell(result: PrivacyDialogResult): void {
    const tell = this.#notifyClosed;
    this.#notifyClosed = undefined;
    tell?.(result);
  }

  /** The dialog has closed. If `close` wasn't called, the user has canceled or the screen has changed. */
  async #leave(dialog: Dialog): Promise<void> {
    if (dialog !== this.#dialog) return;
    const { onCancel } = this.#options;
    this.#forget();
    await onCancel?.();
    this.#tell({ action: "cancel" });
  }

  #build(isStep: boolean, isEncrypted: boolean): HTMLElement {
    const { continueLabel, onBack, progressElement } = this.#options;
    const frame = makeElement("section");
    const title = isStep ? "[[What may Dovenix do automatically? =stpvst]]" : "[[Privacy Settings =bb0cab]]";
    const introduction = isEncrypted
      ? "[[Your key encrypts your bookmarks. What you turn on here still lets others see some of them. =stpvec]]"
      : "[[Dovenix works without these, just less conveniently. =stpvin]]";
    if (progressElement) frame.append(progressElement);
    if (isStep) {
      frame.append(
        makeElement("h1", "entranceTitle", lang(title)),
        makeElement("p", "entranceText", lang(introduction)),
      );
    } else frame.append(makeElement("h2", "", lang(title)), makeElement("p", "", lang(introduction)));
    const lines = makeElement("div", "settingsGroup");
    for (const choice of PRIVACY_CHOICES) this.#addLine(lines, choice);

    const buttons = makeElement("div", isStep ? "stepActions" : "promptButtons");
    const addButton = (className: string, label: string, press: () => unknown) => {
      const button = makeElement("button", `button captureFocus ${className}`, label);
      button.type = "button";
      button.addEventListener("click", () => void press());
      buttons.append(button);
    };
    if (!isStep) addButton("", lang("[[Cancel =b4995d]]"), () => this.#dialog?.dismiss());
    else if (onBack) addButton("plain back-btn", lang("[[Back =b99a26]]"), () => this.#goBack());
    const label = isStep ? continueLabel || lang("[[Get Started =b964f6]]") : lang("[[Continue =ahcont]]");
    addButton("primary", label, () => this.#continue());
    frame.append(lines, buttons);
    return frame;
  }

  #addLine(holder: HTMLElement, choice: PrivacyChoice): void {
    const { id, ...text } = LINES[choice];
    q(addSwitchRow(holder, id, text)).xyselect({
      cols: 2,
      value: this.selections[choice],
      done: (place) => {
        const value = place === 1 ? 1 : 0;
        this.selections[choice] = value;
        this.#options.onSelectionChange?.(choice, value);
      },
    });
  }

  async #goBack(): Promise<void> {
    const dialog = this.#dialog;
    await this.#options.onBack?.();
    if (dialog === this.#dialog) this.close(false, { action: "back" });
  }

  /** If anything can't be saved, the dialog stays open for another attempt. */
  async #continue(): Promise<void> {
    const dialog = this.#dialog;
    if (!dialog || this.#isSaving) return;
    const { mode, onComplete, onSave, saveOnboarded } = this.#options;
    const selections = { ...this.selections };
    const button = q(dialog.frame).find(".primary").buttonLoading();
    this.#isSaving = true;
    try {
      if (onSave) {
        if ((await onSave(selections)) !== true) return;
      } else {
        saveSelections(selections);
        if (mode === "onboarding" && saveOnboarded !== false && !(await markOnboarded())) return;
      }
      if ((await onComplete?.(selections)) === false) return;
      if (dialog === this.#dialog) this.close(false, { action: onSave ? "saved" : "forward" });
    } finally {
      button.buttonStopLoading();
      if (dialog === this.#dialog) this.#isSaving = false;
    }
  }
}

/** Not awaited: the page applies the changes immediately, and refused ones are reported and reverted. */
function saveSelections(selections: PrivacySelections): void {
  for (const choice of PRIVACY_CHOICES) {
    const value = selections[choice];
    if (choice === "javascriptBookmarksEnabled") void setScriptBookmarkSetting(value === 1);
    else if (choice === "javascriptPublicCollectionBookmarksEnabled") void setScriptBookmarkSetting(value === 1, true);
    else void saveSetting(choice, value);
  }
}

/** Tells the server that the onboarding has been completed. */
async function markOnboarded(): Promise<boolean> {
  const isSaved = saveSetting("onboarded", 1, { reportsFailure: false });
  void sendSettings();
  if (await isSaved) return true;
  showHardMessage(lang("[[Unable to save onboarding progress. Please try again. =onp003]]"));
  return false;
}

/** The only instance of the page */
export const privacyDialog: PrivacyDialog = new PrivacySettingsDialog();
