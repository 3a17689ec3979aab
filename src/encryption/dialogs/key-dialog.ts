/**
 * `EncryptionKeyDialog`, for choosing the open account's first or next key. The account only gets the key when the
 * server has agreed; then its items are converted.
 */
import "./key-dialog.css";
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { ask } from "../../core/page-plugins/index.ts";
import { q } from "../../core/q/index.ts";
import { lang, translateHtml } from "../../core/texts/index.ts";
import { Dialog } from "../../core/ui/index.ts";
import { createReadGuard, reloadForRefresh } from "../../server/requests/index.ts";
import { account } from "../../server/state/index.ts";
import { changeEncryption, EncryptionUnchanged } from "../conversion/change-encryption.ts";
import { makeKey } from "../keys/key-check.ts";
import { bindPasscodeAreas, passcodeArea, showPasscode } from "./passcode-area.ts";

/** In UTF-16 code units */
const MIN_KEY_LENGTH = 4;
/** With more items and folders than this, the dialog says that the conversion takes a while. */
const MANY_ITEMS = 25;

const MARKUP = `
  <h2>[[Choose your encryption key =enckey]]</h2>
  <p>[[It encrypts your bookmarks before they leave this device. =enckit]]</p>
  <p class="costNote">
    <svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="M2.586 17.414A2 2 0 0 0 2 18.828V21a1 1 0 0 0 1 1h3a1 1 0 0 0 1-1v-1a1 1 0 0 1 1-1h1a1 1 0 0 0 1-1v-1a1 1 0 0 1 1-1h.172a2 2 0 0 0 1.414-.586l.814-.814a6.5 6.5 0 1 0-4-4zM16.5 7.5h.01" /></svg>
    <span>[[If you lose the key, you lose your bookmarks. Nobody can restore it, not even us. =enccst]]</span>
  </p>
  ${passcodeArea({ id: "newKey", className: "passcode1", label: "[[Key =enckkk]]" })}
  ${passcodeArea({ id: "newKeyAgain", label: "[[Repeat key =enconc]]" })}
  <label class="keyCheck"><input id="savePasscode" class="captureFocus" type="checkbox" checked />[[Remember it on this device for 60 days =enck60]]</label>
  <p class="keyError" role="alert" hidden></p>
  <div class="promptButtons">
    <button type="button" class="button plain aside generateKey captureFocus">[[Make one for me =encmak]]</button>
    <button type="button" class="button cancel captureFocus">[[Cancel =b4995d]]</button>
    <button type="submit" class="button primary submit captureFocus">[[Encrypt =encenc]]</button>
  </div>`;

type Action = (() => unknown) | null;

class KeyDialog {
  /** The dialog's outermost element while it is open */
  template: HTMLElement | undefined;
  /** Resolves when the dialog has closed, either without a key or because the account has it. */
  closed: Promise<void> = Promise.resolve();
  #notifyClosed = () => {};
  #dialog: Dialog | undefined;
  #form = document.createElement("form");
  #password = "";
  /** Whether a key was entered and accepted. This happens once per opening, unless the server refuses it. */
  #hasStarted = false;
  /** Whether the server may already have the new key */
  #isCommitting = false;
  #succeed: Action = null;
  #fail: Action = null;

  /**
   * Shows the dialog. `password` is the account's password, which the server has checked. It is sent again with the new
   * key.
   */
  async open(password: string): Promise<void> {
    if (this.#isCommitting) return;
    this.close();
    this.closed = new Promise((resolve) => {
      this.#notifyClosed = resolve;
    });
    this.#password = password;
    this.#hasStarted = false;
    this.#form = document.createElement("form");
    this.#form.noValidate = true;
    this.#form.innerHTML = translateHtml(MARKUP);
    bindPasscodeAreas(this.#form);
    this.#form.addEventListener("submit", (event) => {
      event.preventDefault();
      void this.#submit();
    });
    for (const field of this.#fields) field.addEventListener("input", () => field.classList.remove("invalid"));
    this.#part(".cancel").addEventListener("click", () => dialog.dismiss());
    this.#part(".generateKey").addEventListener("click", () => void this.#generate());

    const dialog = new Dialog(this.#form, {
      cross: false,
      mayDismiss: () => !this.#isCommitting,
      onClose: () => dialog === this.#dialog && this.#leave(),
    });
    dialog.backdrop.id = "endToEndKey";
    this.#dialog = dialog;
    this.template = dialog.backdrop;
    dialog.open();
  }

  /** Called when the account has been converted and the user has closed the summary. */
  set_next_success_action(action: Action): void {
    this.#succeed = action;
  }

  /** Called when the user cancels. */
  set_next_failure_action(action: Action): void {
    this.#fail = action;
  }

  /** Closes the dialog without calling anything, unless the server may already have the key. */
  close(): void {
    if (this.#isCommitting) return;
    const dialog = this.#dialog;
    this.#forget();
    dialog?.close();
  }

  /** Whether both fields contain the same key, and it is long enough. Otherwise shows an error. */
  validate_passcode(): boolean {
    const [field, again] = this.#fields;
    if (field.value.length < MIN_KEY_LENGTH) {
      return this.#refuse(field, "[[E2EE key must be at least 4 characters =d6a0d0]]");
    }
    return again.value === field.value || this.#refuse(again, "[[The two keys don’t match. =encdif]]");
  }

  get #fields(): [field: HTMLInputElement, again: HTMLInputElement] {
    return [this.#part("#newKey"), this.#part("#newKeyAgain")];
  }

  #part<Part extends HTMLElement>(selector: string): Part {
    return this.#form.querySelector<Part>(selector)!;
  }

  #refuse(field: HTMLInputElement, reason: string): false {
    field.classList.add("invalid");
    q(field).smartFocus().info(lang(reason));
    return false;
  }

  async #submit(): Promise<void> {
    const dialog = this.#dialog;
    if (!dialog || this.#hasStarted || !this.validate_passcode()) return;
    this.#hasStarted = true;
    const [{ value: text }] = this.#fields;
    const remember = this.#part<HTMLInputElement>("#savePasscode").checked;
    this.#lock();
    const button = q(this.#part(".submit")).buttonLoading();
    const guard = createReadGuard();
    try {
      const newKey = await makeKey(text, remember);
      guard.requireCurrent();
      if (dialog !== this.#dialog) return;
      if (account.hasMoreItemsThan(MANY_ITEMS) && !(await this.#askAboutTime())) {
        // Only Cancel can still be used.
        button.buttonStopLoading();
        this.#part<HTMLButtonElement>(".submit").disabled = true;
        if (dialog === this.#dialog) q(this.#part(".cancel")).smartFocus();
        return;
      }
      guard.requireCurrent();
      if (dialog === this.#dialog) await this.#commit(newKey, remember);
    } catch (error) {
      if (dialog !== this.#dialog) {
        // The dialog was closed because the server has agreed.
        if (codeOf(error) !== REQUEST_CANCELED) reportCaughtError(error);
        return;
      }
      button.buttonStopLoading();
      this.#handleFailure(error, text);
    }
  }

  /**
   * Warns that encrypting an account with many items takes a while. Resolves with whether the user wants to start now.
   */
  async #askAboutTime(): Promise<boolean> {
    const answer = await ask(
      lang("[[Encrypt everything now? =encnow]]"),
      lang(
        "[[You have many bookmarks, so this will take a while. You can hide Dovenix, but you can’t use it until this is done. =encwhl]]",
      ),
      [
        { label: lang("[[Not now =encnnw]]"), value: false },
        { label: lang("[[Encrypt =encenc]]"), value: true, primary: true },
      ],
    );
    return answer === true;
  }

  async #commit(newKey: { key: CryptoKey; keyCheck: string }, remember: boolean): Promise<void> {
    this.#isCommitting = true;
    this.#part<HTMLButtonElement>(".cancel").disabled = true;
    let succeed: Action = null;
    try {
      const view = await changeEncryption({
        request_id: crypto.randomUUID(),
        password: this.#password,
        newKey,
        remember,
        onNoAnswer: () =>
          this.#tell(
            "[[The server isn’t responding yet. Dovenix will keep trying, and nothing will be lost. =encsil]]",
          ),
        onSwitched: () => {
          succeed = this.#succeed;
          this.#isCommitting = false;
          this.close();
        },
      });
      view.set_next_success_action(succeed);
    } finally {
      this.#isCommitting = false;
    }
  }

  /** Nothing has changed in the account, so show the dialog again with the reason. */
  #handleFailure(error: unknown, text: string): void {
    this.#part<HTMLButtonElement>(".cancel").disabled = false;
    if (codeOf(error) === REQUEST_CANCELED) {
      this.close();
    } else if (error instanceof EncryptionUnchanged) {
      this.#hasStarted = false;
      for (const field of this.#fields) Object.assign(field, { readOnly: false, value: text });
      for (const control of this.#choices) control.disabled = false;
      this.#tell(error.message);
    } else {
      reportCaughtError(error);
      this.#tell("[[Account encryption could not start. Reload the account. =encrel]]");
      const button = this.#part(".submit");
      button.textContent = lang("[[Reload =encrld]]");
      button.addEventListener("click", reloadForRefresh);
    }
  }

  #tell(reason: string): void {
    const line = this.#part(".keyError");
    line.textContent = lang(reason);
    line.hidden = false;
  }

  get #choices(): (HTMLInputElement | HTMLButtonElement)[] {
    return [this.#part<HTMLInputElement>("#savePasscode"), this.#part<HTMLButtonElement>(".generateKey")];
  }

  /** Clears the fields and makes them read-only. */
  #lock(): void {
    for (const field of this.#fields) {
      q(field).infoClose();
      showPasscode(field.parentElement!, false);
      Object.assign(field, { readOnly: true, value: "" });
    }
    for (const control of this.#choices) control.disabled = true;
    this.#part(".keyError").hidden = true;
  }

  /** Opens the key generator. The dashes are part of the key. */
  async #generate(): Promise<void> {
    const form = this.#form;
    const { KeyGeneratorDialog } = await import("./key-generator.ts");
    if (!this.#dialog || form !== this.#form) return;
    for (const field of this.#fields) q(field).infoClose();
    await KeyGeneratorDialog.open({
      onSelect: (key) => {
        for (const field of this.#fields) {
          field.value = key;
          field.classList.remove("invalid");
          showPasscode(field.parentElement!, true);
        }
      },
    });
  }

  #leave(): void {
    const fail = this.#fail;
    this.#forget();
    fail?.();
  }

  #forget(): void {
    this.#dialog = undefined;
    this.template = undefined;
    this.#password = "";
    this.#isCommitting = false;
    this.#succeed = null;
    this.#fail = null;
    for (const field of this.#form.querySelectorAll("input")) field.value = "";
    this.#notifyClosed();
  }
}

/** The only instance of the page */
export const EncryptionKeyDialog = new KeyDialog();
