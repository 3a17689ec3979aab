/** A forgotten password: "/forgot" sends an e-mail with a link to the recovery page. */
import { type AnswerOf, EMAIL_LOGIN_FAILURES } from "../../../shared/protocol/index.ts";
import { clearFieldErrors, showFieldError } from "../../core/page-plugins/index.ts";
import { q } from "../../core/q/index.ts";
import { absoluteUrlForPath, markPageReady } from "../../core/routing/index.ts";
import { lang } from "../../core/texts/index.ts";
import { installDesktopShell } from "../../desktop/index.ts";
import { postToAddress } from "../../server/requests/index.ts";
import { beginEntrance, carryEmail, setViewText } from "../accounts/entrance-frame/index.ts";

/**
 * Set on the body while the "sent" view is shown. The body outlasts the page, so the class has to
 * be removed on leaving.
 */
const SENT = "email-sent";
/** In seconds */
const RESEND_WAIT = 60;

const FAILED = "[[Could not request the email. Check your connection and try again. =f2c9b6]]";
/**
 * Failures without an entry here, and requests without any answer, get the general text.
 */
const FAILURE_TEXTS = new Map<string, string>([
  [EMAIL_LOGIN_FAILURES.invalidAddress, "[[Enter a valid e-mail address. =uem2v7]]"],
  [
    EMAIL_LOGIN_FAILURES.throttled,
    "[[We sent an e-mail to this address a short while ago. Please wait before asking for a new one. =fvoy8z]]",
  ],
]);

/** The route's action */
export function forgot(): void {
  installDesktopShell();
  const left = beginEntrance();
  if (left) new ForgotPage(left);
}

function part<Kind extends HTMLElement = HTMLElement>(selector: string): Kind {
  return document.querySelector<Kind>(selector)!;
}

/**
 * The form and the resend button share #send. A success leads to the "sent" view and starts the
 * countdown, which #showWait displays; #change leads back to the form.
 */
class ForgotPage {
  readonly #left: AbortSignal;
  readonly #email = part<HTMLInputElement>("#forgotEmail");
  readonly #resend = part<HTMLButtonElement>(".resendRecoveryEmail");
  #countdown: ReturnType<typeof setInterval> | undefined;
  /** In seconds */
  #wait = 0;

  constructor(left: AbortSignal) {
    this.#left = left;
    left.addEventListener("abort", () => {
      clearInterval(this.#countdown);
      document.body.classList.remove(SENT);
    });
    part("#forgotForm").addEventListener("submit", (event) => {
      event.preventDefault();
      // A read-only field can still submit its form with Enter. This keeps such a submission from
      // bypassing the wait on the resend button.
      if (!document.body.classList.contains(SENT)) void this.#send(part(".sendRecoveryEmail"));
    });
    this.#resend.addEventListener("click", () => void this.#send(this.#resend));
    part(".changeRecoveryEmail").addEventListener("click", () => this.#change());
    // The label is composed with the remaining seconds, so it is built anew when the header
    // reports a change.
    document.querySelector("dovenix-public-entrance-header")!.addEventListener("change", () => this.#showWait());
    this.#showWait();
    carryEmail(() => this.#email, document.querySelectorAll(".entranceBack"));
    markPageReady();
    this.#email.focus();
  }

  async #send(button: HTMLElement): Promise<void> {
    // The class serves as a lock against a second request, and on the resend button also as the
    // sign that the wait is still running.
    if (button.classList.contains("disabled")) return;
    button.classList.add("disabled");
    q(button).buttonLoading();
    clearFieldErrors(part("#forgotForm"));
    const email = this.#email.value.trim();
    // The catch turns a rejection into undefined, which ends in the general error text below.
    const answer = await postToAddress<AnswerOf<"recovery_send">>(
      absoluteUrlForPath("/forgot"),
      { email },
      this.#left,
    ).catch((error: unknown) => console.warn("The recovery mail could not be requested.", error));
    // After leaving, the document may show another page, so nothing may be looked up or changed
    // any more.
    if (this.#left.aborted) return;
    // Has to come before #showSent, whose countdown disables the resend button again. In the
    // opposite order the wait would be lifted at once.
    button.classList.remove("disabled");
    q(button).buttonStopLoading();
    if (answer?.success === "true") this.#showSent(email, button === this.#resend);
    else showFieldError(this.#email, FAILURE_TEXTS.get(answer?.failure ?? "") ?? FAILED);
  }

  #showSent(email: string, isAgain: boolean): void {
    document.body.classList.add(SENT);
    // Shows the trimmed address and then locks it, so that sending again uses the same one.
    this.#email.value = email;
    this.#email.readOnly = true;
    setViewText(part(".entranceTitle"), "[[Check your e-mail =r9ltpm]]");
    setViewText(
      part(".forgotText"),
      "[[If there is an account with this address, the link is on its way. It works once and expires after an hour. =fgsent]]",
    );
    if (isAgain) {
      const status = part(".resendRecoveryStatus");
      status.classList.remove("hidden");
      setViewText(status, "[[Sent again. It may take a minute. =fgagai]]");
    }
    this.#count(RESEND_WAIT);
  }

  /** Goes back to enter another address. */
  #change(): void {
    // The countdown keeps running, but it only holds back the resend button: the form can send to
    // another address immediately, which restarts the wait at 60.
    document.body.classList.remove(SENT);
    part(".resendRecoveryStatus").classList.add("hidden");
    setViewText(part(".entranceTitle"), "[[Forgot your password? =fgtitl]]");
    setViewText(part(".forgotText"), "[[We’ll e-mail you a link to set a new one. =fgtext]]");
    this.#email.readOnly = false;
    this.#email.select();
  }

  /** Shows how long the user has to wait for the next e-mail, and enables the button afterwards. */
  #count(seconds: number): void {
    // Two intervals at once would lower the same counter twice a second.
    clearInterval(this.#countdown);
    this.#wait = seconds;
    this.#showWait();
    // The tick from 1 to 0 first enables the button through #showWait and then ends the interval.
    this.#countdown = setInterval(() => {
      this.#wait--;
      this.#showWait();
      if (this.#wait <= 0) clearInterval(this.#countdown);
    }, 1000);
  }

  #showWait(): void {
    const isWaiting = this.#wait > 0;
    this.#resend.textContent = lang("[[Send again =y1tpt1]]") + (isWaiting ? ` (${this.#wait})` : "");
    // #send checks the class, while the property below makes the browser refuse clicks.
    this.#resend.classList.toggle("disabled", isWaiting);
    this.#resend.disabled = isWaiting;
  }
}
