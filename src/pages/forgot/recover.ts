/** The page that the link of a recovery e-mail opens: sets a new password, and signs in with it. */
import type { AnswerOf, RecoveryState, SignedInAnswer, SignInRefusal } from "../../../shared/protocol/index.ts";
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { clearFieldErrors, showFieldError } from "../../core/page-plugins/index.ts";
import { q } from "../../core/q/index.ts";
import { absoluteUrlForPath, forward, markPageReady } from "../../core/routing/index.ts";
import { installDesktopShell } from "../../desktop/index.ts";
import { isAccountHash, rememberAccount } from "../../server/last-account/index.ts";
import { postToAddress, SessionStore } from "../../server/requests/index.ts";
import { addPasswordToggle, beginEntrance, setViewText } from "../accounts/entrance-frame/index.ts";

/** The state of the link, as classes of the body */
const STATES = {
  loaded: "recovery-loaded",
  failed: "recovery-failed",
  valid: "is-valid",
  used: "is-used",
  strong: "is-strong",
  changed: "password-changed",
} as const;

const FAILED = "[[Your password could not be set. Please check your network and try again. =rcsetf]]";

/** The route's action */
export function recover(): void {
  installDesktopShell();
  const left = beginEntrance();
  if (left) new RecoveryPage(left);
}

function part<Kind extends HTMLElement = HTMLElement>(selector: string): Kind {
  return document.querySelector<Kind>(selector)!;
}

/**
 * Asks for the state of the link first, then offers the password form or explains why the link is
 * closed. The view follows from the classes in STATES on the body, which the methods switch as
 * answers arrive. A link can still turn out to be closed when the password is submitted.
 */
class RecoveryPage {
  readonly #left: AbortSignal;
  /** Contains the secret of the link */
  readonly #url = absoluteUrlForPath();
  readonly #sheet = part(".entranceSheet");
  readonly #password = part<HTMLInputElement>("#password");
  readonly #button = part<HTMLButtonElement>(".changePassword");
  /**
   * Empty until #signIn has accepted an answer; the button that opens the account reads it on
   * click.
   */
  #account = "";

  constructor(left: AbortSignal) {
    this.#left = left;
    // The body outlasts this page, so its classes would otherwise carry over to the next one.
    left.addEventListener("abort", () => document.body.classList.remove(...Object.values(STATES)));
    addPasswordToggle(this.#password);
    part("#recoverForm").addEventListener("submit", (event) => {
      event.preventDefault();
      void this.#setPassword();
    });
    part(".retryRecovery").addEventListener("click", () => void this.#check());
    part(".newRecovery").addEventListener("click", ({ currentTarget }) =>
      q(currentTarget as HTMLElement).buttonLoading(),
    );
    part(".openAccount").addEventListener("click", (event) => {
      event.preventDefault();
      // Keeps listeners further up from handling the click too, as the destination is only known
      // here.
      event.stopPropagation();
      forward(`/${this.#account}`);
    });
    void this.#check();
  }

  /** Requests the state of the link and shows it. */
  async #check(): Promise<void> {
    this.#sheet.ariaBusy = "true";
    // Hides the failure view again when this is a retry.
    this.#setState("failed", false);
    const answer = await this.#post({ load: 1 });
    if (this.#left.aborted) return;
    this.#sheet.ariaBusy = null;
    // Called for a failed request as well, since the view with the retry button is also a finished
    // page.
    markPageReady();
    if (answer?.success !== "true") {
      this.#setState("failed", true);
      part(".retryRecovery").focus();
      return;
    }
    // The cast relies on the request having asked for the state with "load".
    const { email = "", strong, used, valid } = answer as RecoveryState;
    part<HTMLInputElement>(".recoverEmail").value = email;
    this.#setState("loaded", true);
    this.#setState("used", used === 1);
    this.#setState("strong", strong === 1);
    // Anything but 1, even a missing value, counts as a closed link.
    if (valid === 1) {
      this.#setState("valid", true);
      this.#password.focus();
    } else this.#showClosed(used === 1);
  }

  async #setPassword(): Promise<void> {
    // The class is the lock against submitting twice while a request is running.
    if (this.#button.classList.contains("disabled")) return;
    this.#button.classList.add("disabled");
    q(this.#button).buttonLoading();
    clearFieldErrors(part("#recoverForm"));
    const pass = this.#password.value;
    const stayLoggedIn = part<HTMLInputElement>("#recoverStay").checked ? 1 : 0;
    const answer = await this.#post({ pass, stayLoggedIn, change_password: "true" });
    if (this.#left.aborted) return;
    this.#button.classList.remove("disabled");
    q(this.#button).buttonStopLoading();
    // Has to be checked before "success", which can be "true" for a closed link too. With valid 0
    // and used 1, the form gives way to the reason that the link was already used.
    if (answer && "valid" in answer && answer.valid === 0) {
      this.#setState("valid", false);
      this.#showClosed(answer.used === 1);
    } else if (answer?.success === "true" && "hash" in answer && isAccountHash(answer.hash)) {
      await this.#signIn(answer);
    } else {
      // Without an answer the empty object has no message, and || also replaces an empty one with
      // the general text.
      const { message } = (answer ?? {}) as SignInRefusal;
      showFieldError(this.#password, message || FAILED);
    }
  }

  async #signIn({ hash, token }: SignedInAnswer): Promise<void> {
    // Awaited before the button that opens the account gets the focus, so the session is stored by
    // then. An empty token is skipped.
    if (token) await SessionStore.write(token);
    rememberAccount(hash);
    // The password is already set, so the session and account are kept even if the user has left;
    // only the changes to the page are dropped.
    if (this.#left.aborted) return;
    this.#account = hash;
    this.#setState("changed", true);
    part(".openAccount").focus();
  }

  #showClosed(isUsed: boolean): void {
    setViewText(
      part(".recoverReason"),
      isUsed
        ? "[[It has already been used to set a password. =rcused]]"
        : "[[Links work once and expire after an hour, or as soon as your address or password changes. =rcold1]]",
    );
    // A new link is the way on from here, so its button gets the focus.
    part(".newRecovery").focus();
  }

  #setState(state: keyof typeof STATES, isOn: boolean): void {
    document.body.classList.toggle(STATES[state], isOn);
  }

  /**
   * Resolves to undefined instead of rejecting, so callers handle a missing answer like a refusal.
   * They have to check #left first, because leaving gives undefined too.
   */
  async #post(fields: Record<string, string | number>): Promise<AnswerOf<"recover"> | undefined> {
    try {
      return await postToAddress<AnswerOf<"recover">>(this.#url, fields, this.#left);
    } catch (error) {
      // A request that fails after the page was left is expected and not reported.
      if (!this.#left.aborted) reportCaughtError(error);
      return undefined;
    }
  }
}
