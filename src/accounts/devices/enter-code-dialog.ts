/**
 * `EnterCodeDialog`, for completing a sign-in with the code that was sent by e-mail after the password. It is shown
 * before the account opens: by the manager page if loading requires the code, and by the accounts page before an
 * approval.
 */
import "./enter-code-dialog.css";
import type { LOGIN_CODE_FAILURES, LoginCodeAnswer } from "../../../shared/protocol/index.ts";
import { clearFieldErrors, showFieldError } from "../../core/page-plugins/index.ts";
import { makeEntranceDialog } from "../../core/public-entrance-header/index.ts";
import { type QChain, q } from "../../core/q/index.ts";
import { formatDate, lang, translateHtml } from "../../core/texts/index.ts";
import type { Dialog } from "../../core/ui/index.ts";
import { callProcedure, SessionStore } from "../../server/requests/index.ts";

export interface EnterCodeOptions {
  /** The endpoint of the account that is waiting for its code */
  url: string;
  /** Called when the user closes the dialog without a code. */
  onLeave(): void;
}

/** A button that is busy for just a moment looks broken. */
const MIN_BUSY_TIME = 1000;

const SENT = "[[The code is on its way. =ecsent]]";
const NOT_SENT = "[[The code could not be sent. Please try again. =ecnots]]";
const NO_ANSWER = "[[This did not work. Please check your network and try again. =ooii54]]";

const FAILURE_TEXTS: Partial<Record<string, string>> = {
  email_throttled:
    "[[We sent an e-mail to this address a short while ago. Please wait before asking for a new one. =fvoy8z]]",
  email_invalid: "[[Enter a valid e-mail address. =uem2v7]]",
  email_other: "[[The code can only be sent to the address of your account. =ecothr]]",
  email_taken: "[[There is already an account with this e-mail address. =uex5t8]]",
} satisfies { [Failure in (typeof LOGIN_CODE_FAILURES)[keyof typeof LOGIN_CODE_FAILURES]]?: string };

const MARKUP = `
  <h1 class="entranceTitle">[[Check your e-mail =r9ltpm]]</h1>
  <p class="entranceText">[[Your password is correct. Now enter the code from your e-mail. =ecwhy1]]</p>
  <p class="sentTime" role="status"></p>
  <div class="field">
    <label class="label" for="enterCodeEmail">[[E-mail =w5qs43]]</label>
    <input id="enterCodeEmail" class="textInputBox enter-code-email captureFocus" type="email" autocomplete="username" />
  </div>
  <div class="field">
    <label class="label" for="enterCodeInput">[[Code =i0wo88]]</label>
    <input id="enterCodeInput" class="codeField enter-code-input captureFocus" inputmode="numeric" autocomplete="one-time-code" />
  </div>
  <button type="button" class="button primary submit captureFocus" disabled>[[Log in =xvhn5o]]</button>
  <div class="codeActions">
    <button type="button" class="button plain leaveCode captureFocus">[[Back to accounts =p6h4ws]]</button>
    <button type="button" class="button plain resendCode captureFocus">[[Send again =y1tpt1]]</button>
  </div>`;

function isComplete(code: string): boolean {
  return /^[0-9]{6}$/.test(code);
}

class EnterCode {
  /** The address to which the code is sent */
  email = "";
  /** The dialog's sheet while it is open */
  template: QChain | undefined;
  waitForCloseResolve: (() => void) | undefined;
  #options: EnterCodeOptions | undefined;
  #dialog: Dialog | undefined;
  #isBusy = false;

  /** Shows the dialog and sends a code, unless an earlier one is still valid. */
  async open(email: string, options: EnterCodeOptions): Promise<void> {
    this.email = email;
    this.#options = options;
    if (!this.template) this.#mount();
    this.#emailField.value = email;
    await this.#send({});
  }

  /** Resolves when the account is signed in; never if the user closes the dialog without that. */
  waitForClose(): Promise<void> {
    return new Promise((resolve) => {
      this.waitForCloseResolve = resolve;
    });
  }

  close(silent = false): void {
    const dialog = this.#dialog;
    this.#dialog = undefined;
    this.template = undefined;
    this.#isBusy = false;
    dialog?.close();
    if (!silent) this.waitForCloseResolve?.();
    this.waitForCloseResolve = undefined;
  }

  #mount(): void {
    const sheet = document.createElement("section");
    sheet.className = "enterCode open";
    sheet.innerHTML = translateHtml(MARKUP);
    const leave = () => {
      this.close(true);
      this.#options?.onLeave();
    };
    const dialog = makeEntranceDialog(sheet, {
      closeable: true,
      cross: false,
      onDismiss: leave,
      // Changing the screen also closes the dialog.
      onClose: () => dialog === this.#dialog && this.close(true),
    });
    this.template = q(sheet);
    this.#dialog = dialog;
    dialog.firstFocus = this.#code;
    dialog.open();

    this.#part(".leaveCode").addEventListener("click", leave);
    this.#verifyButton.addEventListener("click", () => void this.#run(this.#verifyButton, () => this.#verify()));
    this.#resendButton.addEventListener("click", () => void this.#run(this.#resendButton, () => this.#resend()));
    this.#code.addEventListener("input", () => {
      const code = this.#code.value.replace(/\s/g, "");
      this.#code.value = code;
      sheet.classList.toggle("code-complete", isComplete(code));
      if (isComplete(code) && !this.#isBusy) this.#verifyButton.disabled = false;
    });
    this.#emailField.addEventListener("input", () => {
      sheet.classList.toggle("address-changed", this.#emailField.value.trim() !== this.email);
      if (!this.#isBusy) this.#resendButton.disabled = false;
    });
  }

  #part<Kind extends HTMLElement = HTMLElement>(selector: string): Kind {
    return this.#dialog!.frame.querySelector<Kind>(selector)!;
  }

  get #code(): HTMLInputElement {
    return this.#part(".enter-code-input");
  }

  get #emailField(): HTMLInputElement {
    return this.#part(".enter-code-email");
  }

  get #verifyButton(): HTMLButtonElement {
    return this.#part(".submit");
  }

  get #resendButton(): HTMLButtonElement {
    return this.#part(".resendCode");
  }

  #showStatus(text: string, isFailure = false): void {
    this.template?.toggleClass("send-failed", isFailure);
    const line = this.#part(".sentTime");
    line.classList.toggle("fieldError", isFailure);
    line.textContent = text;
  }

  /** Runs one action at a time. Afterwards, the buttons are always enabled again. */
  async #run(button: HTMLButtonElement, action: () => Promise<() => void>): Promise<void> {
    if (this.#isBusy) return;
    const dialog = this.#dialog;
    this.#isBusy = true;
    q(button).buttonLoading();
    this.#verifyButton.disabled = this.#resendButton.disabled = true;
    const busyTime = new Promise((resolve) => setTimeout(resolve, MIN_BUSY_TIME));
    const finish = await action().catch((error: unknown) => {
      console.warn("The login code could not be sent or checked.", error);
      return () => this.#showError(button === this.#verifyButton ? this.#code : this.#emailField, NO_ANSWER);
    });
    await busyTime;
    // Another dialog may be open by now.
    if (dialog !== this.#dialog) return;
    this.#isBusy = false;
    q(button).buttonStopLoading();
    this.#resendButton.disabled = false;
    this.#verifyButton.disabled = !isComplete(this.#code.value);
    finish();
  }

  #showError(field: HTMLInputElement, marker: string): void {
    clearFieldErrors(this.#dialog!.frame);
    showFieldError(field, marker);
    q(field.parentElement!).shake();
  }

  async #send(fields: { email?: string; resend?: "true" }): Promise<LoginCodeAnswer | undefined> {
    const dialog = this.#dialog;
    const { url } = this.#options!;
    const answer = await callProcedure("login_code_send", fields, { url }).catch((error: unknown) => {
      if (fields.resend) throw error;
      console.warn("The login code could not be requested.", error);
      return { success: "false" } as LoginCodeAnswer;
    });
    if (dialog !== this.#dialog) return undefined;
    this.#emailField.readOnly = answer.address_fixed !== undefined;
    if (answer.redirect_to_login) {
      this.close(true);
      this.#options!.onLeave();
    } else if (answer.signed_in) this.close();
    else if (answer.success === "true") {
      const time = answer.sent ? formatDate(answer.sent * 1000, { hour: "2-digit", minute: "2-digit" }) : "";
      this.#showStatus(time ? lang("[[sent {time} =ufh5b6]]").replace("{time}", time) : lang(SENT));
    } else if (!fields.resend) this.#showStatus(lang(FAILURE_TEXTS[answer.failure ?? ""] ?? NOT_SENT), true);
    return answer;
  }

  async #resend(): Promise<() => void> {
    this.#code.value = "";
    this.template?.removeClass("code-complete");
    const email = this.#emailField.value.trim();
    const answer = await this.#send({ email, resend: "true" });
    return () => {
      if (!answer || answer.success === "true") {
        this.template?.removeClass("address-changed");
        // Such as the one that the last code has expired
        clearFieldErrors(this.#dialog!.frame);
        q(this.#code).smartFocus();
        return;
      }
      const text = FAILURE_TEXTS[answer.failure ?? ""];
      if (text) this.#showError(this.#emailField, text);
      else this.#showStatus(lang(NOT_SENT), true);
    };
  }

  async #verify(): Promise<() => void> {
    const { url } = this.#options!;
    const otp = this.#code.value;
    const answer = await callProcedure("login_code_verify", { otp }, { url });
    if ("token" in answer && answer.token) await SessionStore.write(answer.token);
    return () => {
      if (answer.validation === "success") {
        this.close();
        return;
      }
      if (answer.redirect_to_login) {
        this.close(true);
        this.#options!.onLeave();
        return;
      }
      // The user has noticed the mistake and is already typing another code.
      if (answer.validation === "wrong" && this.#code.value !== otp) return;
      const text =
        answer.validation === "wrong"
          ? "[[This is not the right code. =ecwrng]]"
          : answer.validation === "expired"
            ? "[[This code has expired. Request a new one. =ecexpd]]"
            : NO_ANSWER;
      this.#showError(this.#code, text);
      // The next attempt needs another code.
      if (answer.validation) this.#verifyButton.disabled = true;
      this.#code.select();
    };
  }
}

export const EnterCodeDialog = new EnterCode();
