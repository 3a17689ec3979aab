/**
 * Signing in without a password, at "/email-login". An e-mail contains a code to type here, and a link that leads here
 * and only needs a confirming click. A request survives reloading the page while its code is on the way.
 */
import { EMAIL_LOGIN_FAILURES, type EmailLoginRefusal, type SignedInAnswer } from "../../../shared/protocol/index.ts";
import { serverAddress } from "../../core/addresses/index.ts";
import { q } from "../../core/q/index.ts";
import { currentPath, forward, isFramed, markPageReady, reloadPage, setInAppPath } from "../../core/routing/index.ts";
import { lang } from "../../core/texts/index.ts";
import { installDesktopShell } from "../../desktop/index.ts";
import { isAccountHash, rememberAccount } from "../../server/last-account/index.ts";
import { callProcedure, SessionStore } from "../../server/requests/index.ts";
import { readReturnAddress } from "../../server/return-address/index.ts";
import { carryEmail, setViewText, showEntrance } from "../accounts/entrance-frame/index.ts";
import {
  countdownText,
  type EmailLoginLink,
  type EmailLoginPending,
  newRequest,
  parseLink,
  parseRequest,
} from "./request/email-login-request.ts";

const STORED = `email_login_pending:${new URL(serverAddress).origin}`;

const SENT = "[[Your six-digit code is on its way. =k8rytq]]";
const INVALID =
  "[[This code or link is invalid, expired, or already used. Check the code or request a new sign-in email. =eml008]]";
const FAILED = "[[This did not work. Please check your network and try again. =ooii54]]";

const FAILURE_TEXTS = new Map<string, string>([
  [
    EMAIL_LOGIN_FAILURES.throttled,
    "[[We sent an e-mail to this address a short while ago. Please wait before asking for a new one. =fvoy8z]]",
  ],
  [EMAIL_LOGIN_FAILURES.invalidAddress, "[[Enter a valid e-mail address. =uem2v7]]"],
  [EMAIL_LOGIN_FAILURES.notSent, "[[The e-mail could not be sent. Please try again in a moment. =huf4d1]]"],
  [EMAIL_LOGIN_FAILURES.invalidCode, INVALID],
]);

/** After these failures, no new e-mail is on the way, so the previous code still works. */
const NOT_SENT: readonly string[] = [EMAIL_LOGIN_FAILURES.throttled, EMAIL_LOGIN_FAILURES.notSent];

/** A refusal of the server, with its code */
class EmailLoginError extends Error {
  readonly retryAfter: number;

  constructor(failure: string = EMAIL_LOGIN_FAILURES.invalidCode, retryAfter = 0) {
    super(failure);
    this.retryAfter = retryAfter;
  }
}

/** The route's action */
export function emailLogin(): void {
  installDesktopShell();
  new EmailLoginPage();
}

function part<Kind extends HTMLElement = HTMLElement>(name: string): Kind {
  return document.querySelector<Kind>(`#emailLogin${name}`)!;
}

async function accepted<Answer extends { success?: string }>(
  call: Promise<Answer | EmailLoginRefusal>,
): Promise<Answer & { success: "true" }> {
  const answer = await call;
  if (answer.success === "true") return answer as Answer & { success: "true" };
  const { failure, retry_after } = answer as EmailLoginRefusal;
  throw new EmailLoginError(failure, retry_after);
}

class EmailLoginPage {
  readonly #email = part<HTMLInputElement>("Email");
  readonly #code = part<HTMLInputElement>("Code");
  readonly #submit = part<HTMLButtonElement>("Submit");
  readonly #resend = part<HTMLButtonElement>("Resend");
  readonly #change = part<HTMLButtonElement>("Change");
  readonly #returnAddress: string;
  #isActive = true;
  #isBusy = false;
  #pending: EmailLoginPending | undefined;
  #link: EmailLoginLink | undefined;
  #countdown: number | undefined;

  constructor() {
    const address = currentPath();
    const { hash, search } = new URL(address);
    this.#link = parseLink(hash);
    this.#returnAddress = readReturnAddress(address);
    // Keep the secret of a link out of the history.
    const path = `/email-login${search}`;
    if (!globalThis.dovenixDesktop) history.replaceState(history.state, "", path);
    setInAppPath(path);
    q("body")
      .unbind("unload.emailLogin")
      .bind("unload.emailLogin", () => this.#end());

    showEntrance();
    this.#bind();
    carryEmail(() => this.#email, document.querySelectorAll(".entranceBack"));
    this.#restore();
    if (this.#link) this.#showStatus("[[Log in here with the link from your e-mail? =fdh5pt]]");
    else if (hash) this.#showStatus(INVALID, true);
    this.#render();
    markPageReady();
    if (isFramed()) {
      this.#end();
      part("Form").hidden = true;
      this.#showStatus(INVALID, true);
    } else (this.#link ? this.#submit : this.#pending ? this.#code : this.#email).focus();
  }

  #end(): void {
    this.#isActive = false;
    this.#link = undefined;
    clearTimeout(this.#countdown);
    window.removeEventListener("hashchange", reloadPage);
  }

  #bind(): void {
    // The user has pasted the link from the e-mail into the address bar of this tab.
    window.addEventListener("hashchange", reloadPage);
    if (this.#returnAddress) part<HTMLAnchorElement>("Back").href = this.#returnAddress;
    part("Form").addEventListener("submit", (event) => {
      event.preventDefault();
      if (this.#hasOtherAddress() && !this.#dropRequest()) return;
      void this.#run(() => (this.#pending || this.#link ? this.#verify() : this.#send()));
    });
    this.#resend.addEventListener("click", () => {
      if (this.#pending && Date.now() >= this.#pending.resendAt) void this.#run(() => this.#send());
    });
    this.#email.addEventListener("change", () => {
      if (this.#hasOtherAddress()) this.#dropRequest();
    });
    this.#submit.addEventListener("mousedown", (event) => {
      if (!this.#hasOtherAddress()) return;
      // If the e-mail field lost the focus, the button would move and miss its click.
      event.preventDefault();
      this.#code.required = false;
    });
    this.#change.addEventListener("click", () => {
      if (this.#dropRequest()) this.#email.select();
    });
    // The field has room for the digits only, so remove pasted spaces.
    this.#code.addEventListener("input", () => {
      this.#code.value = this.#code.value.replace(/\s/g, "");
    });
    document.querySelector("dovenix-public-entrance-header")!.addEventListener("change", () => this.#count());
  }

  #restore(): void {
    try {
      const pending = parseRequest(localStorage.getItem(STORED), Date.now());
      const typed = this.#email.value.trim();
      // After a typo, for example, the user may have corrected the address on the login page.
      if (!pending || (typed && typed !== pending.email)) return;
      this.#pending = pending;
      this.#email.value = pending.email;
      this.#showStatus(SENT);
    } catch (error) {
      console.warn("The login request could not be read.", error);
      this.#showStatus(
        "[[This browser doesn’t store anything: enter the code before you leave this page. =cepmw8]]",
        true,
      );
    }
  }

  #hasOtherAddress(): boolean {
    return this.#pending !== undefined && this.#email.value.trim() !== this.#pending.email;
  }

  /** Updates the page for the current state. */
  #render(): void {
    const isWaiting = this.#pending !== undefined && !this.#link;
    setViewText(
      part("Title"),
      this.#link
        ? "[[Confirm your login =yd3icl]]"
        : isWaiting
          ? "[[Check your e-mail =r9ltpm]]"
          : "[[Log in with a code by e-mail =uohi7k]]",
    );
    part("EmailRow").hidden = this.#link !== undefined;
    part("StayRow").hidden = !isWaiting && !this.#link;
    part("CodeRow").hidden = this.#resend.hidden = this.#change.hidden = !isWaiting;
    this.#email.required = !this.#link;
    this.#code.required = isWaiting;
    this.#email.readOnly = this.#isBusy;
    setViewText(this.#submit, isWaiting || this.#link ? "[[Log in =xvhn5o]]" : "[[Send code =iqmk7w]]");
    this.#count();
  }

  /** Shows how long the user has to wait for the next e-mail, and enables the button afterwards. */
  #count(): void {
    clearTimeout(this.#countdown);
    const seconds = Math.max(0, Math.ceil(((this.#pending?.resendAt ?? 0) - Date.now()) / 1000));
    this.#resend.disabled = this.#isBusy || seconds > 0;
    this.#resend.textContent = lang("[[Send again =y1tpt1]]") + (seconds ? ` (${countdownText(seconds)})` : "");
    if (seconds && this.#isActive) this.#countdown = window.setTimeout(() => this.#count(), 1000);
  }

  /** Runs one action at a time, and shows its error. */
  async #run(action: () => Promise<void>): Promise<void> {
    if (!this.#isActive || this.#isBusy) return;
    const focused = document.activeElement as HTMLElement;
    this.#setBusy(true);
    try {
      await action();
    } catch (error) {
      const failure = error instanceof EmailLoginError ? error.message : "";
      if (this.#isActive) {
        this.#showStatus(FAILURE_TEXTS.get(failure) ?? FAILED, true);
        if (failure === EMAIL_LOGIN_FAILURES.invalidCode) this.#code.select();
      }
    } finally {
      this.#setBusy(false);
      // A disabled button loses the focus.
      if (this.#isActive && document.activeElement === document.body) focused.focus();
    }
  }

  #setBusy(isBusy: boolean): void {
    this.#isBusy = isBusy;
    if (isBusy) q(this.#submit).buttonLoading();
    else q(this.#submit).buttonStopLoading();
    if (!this.#isActive) return;
    this.#email.readOnly = this.#submit.disabled = this.#change.disabled = isBusy;
    this.#count();
  }

  async #send(): Promise<void> {
    const previous = this.#pending;
    const typed = this.#code.value;
    const email = this.#email.value.trim();
    const pending = newRequest(email, Date.now());
    this.#store(pending);
    this.#email.value = email;
    this.#code.value = "";
    this.#render();
    try {
      const { resend_in } = await accepted(callProcedure("email_login_send", { email, request: pending.request }));
      if (resend_in >= 0) this.#store({ ...pending, resendAt: Date.now() + resend_in * 1000 });
    } catch (error) {
      if (error instanceof EmailLoginError && NOT_SENT.includes(error.message)) {
        const kept = previous ?? pending;
        const resendAt = error.retryAfter > 0 ? Date.now() + error.retryAfter * 1000 : kept.resendAt;
        this.#store({ ...kept, resendAt });
        if (this.#isActive) {
          this.#code.value = typed;
          this.#render();
        }
      }
      throw error;
    }
    if (!this.#isActive) return;
    this.#showStatus(SENT);
    this.#render();
    this.#code.focus();
  }

  async #verify(): Promise<void> {
    const code = this.#code.value;
    const proof = this.#link ?? { request: this.#pending!.request, code };
    if (!this.#link && !/^\d{6}$/.test(code)) throw new EmailLoginError();
    const stayLoggedIn = part<HTMLInputElement>("Stay").checked ? "1" : "0";
    const answer = (await accepted(callProcedure("email_login_verify", { ...proof, stayLoggedIn }))) as SignedInAnswer;
    try {
      if (parseRequest(localStorage.getItem(STORED), 0)?.request === proof.request) localStorage.removeItem(STORED);
    } catch (error) {
      console.warn("The used login request could not be removed.", error);
    }
    this.#link = undefined;
    if (!this.#isActive) return;
    if (answer.token) await SessionStore.write(answer.token);
    if (!this.#isActive) return;
    if (!isAccountHash(answer.hash)) throw new Error("The response contains no account.");
    rememberAccount(answer.hash);
    forward(this.#returnAddress || `/${answer.hash}`);
  }

  /** If nothing can be stored, the request only lasts as long as the page. */
  #store(pending: EmailLoginPending): void {
    this.#pending = pending;
    try {
      localStorage.setItem(STORED, JSON.stringify(pending));
    } catch (error) {
      console.warn("The login request could not be stored.", error);
    }
  }

  /** Drops the request, so that the user can enter another address. Returns false if that isn't possible. */
  #dropRequest(): boolean {
    if (this.#isBusy) return false;
    try {
      localStorage.removeItem(STORED);
    } catch (error) {
      console.warn("The login request could not be removed.", error);
      this.#email.value = this.#pending?.email ?? "";
      this.#showStatus(FAILED, true);
      return false;
    }
    this.#pending = undefined;
    this.#code.value = "";
    this.#render();
    this.#showStatus("[[Where should the code go? =kpd6sr]]");
    return true;
  }

  #showStatus(text: string, isFailure = false): void {
    const status = part("Status");
    status.classList.toggle("fieldError", isFailure);
    setViewText(status, text);
  }
}
