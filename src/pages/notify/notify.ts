/**
 * The page that notifications link to, at "/notify/" with their hash. It opens the account immediately if it is signed
 * in, and otherwise after asking for the password.
 */
import type { AnswerOf, NotificationAnswer } from "../../../shared/protocol/index.ts";
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { loadAvatarPreview } from "../../core/images/index.ts";
import { clearFieldErrors, showFieldError } from "../../core/page-plugins/index.ts";
import { q } from "../../core/q/index.ts";
import { absoluteUrlForPath, forward, markPageReady, type RouteParams } from "../../core/routing/index.ts";
import { lang } from "../../core/texts/index.ts";
import { installDesktopShell } from "../../desktop/index.ts";
import { isAccountHash, rememberAccount } from "../../server/last-account/index.ts";
import { callProcedure, SessionStore } from "../../server/requests/index.ts";
import { addPasswordToggle, beginEntrance } from "../accounts/entrance-frame/index.ts";

/**
 * Each name is also the end of an element's id: part("Card") finds "#notifyCard". A new view
 * therefore needs an entry in VIEWS and an element in the markup.
 */
type View = "Card" | "Gone" | "Expired" | "Failed";

const VIEWS: readonly View[] = ["Card", "Gone", "Expired", "Failed"];
/** The delay before focusing the field, because showing the page may still move the focus. In milliseconds */
const FOCUS_AFTER = 200;
/**
 * In milliseconds. The class is taken off again so that the next failed attempt can add it anew.
 */
const SHAKE_TIME = 2000;
/**
 * Used when the request fails or the answer brings no text of its own.
 */
const FAILED = "[[You could not be logged in. Please try again. =ukh8n2]]";

/** The route's action */
export function notify(_params: RouteParams, [, hash]: readonly string[]): void {
  installDesktopShell();
  if (!hash) {
    forward("/accounts");
    return;
  }
  // Without a signal there is no page to build, so nothing is requested either.
  const left = beginEntrance();
  if (left) new NotificationPage(hash, left);
}

/**
 * The element type is the caller's promise and isn't checked. An element missing from the markup
 * gives null, which fails at its first use.
 */
function part<Kind extends HTMLElement = HTMLElement>(name: string): Kind {
  return document.querySelector<Kind>(`#notify${name}`)!;
}

/** The path within the application for an answer. It can only be an account with a fragment. */
export function targetPath(hash: unknown, target: unknown = ""): string {
  if (!isAccountHash(hash)) return "/accounts";
  // With a valid hash h, "#a/b" leads to "/h#a/b". A target such as "//host", or "#" alone, is
  // dropped and leaves "/h", so an answer can't lead out of the account.
  return `/${hash}${typeof target === "string" && /^#[\w~/-]+$/.test(target) ? target : ""}`;
}

/**
 * Loading starts in the constructor and ends in a view or in the account. The retry button loads
 * again, and the form leads to #logIn. After each request the signal is checked, because by then
 * another page may be showing. The markup must be in the document first, since the fields look up
 * their elements when the object is created.
 */
class NotificationPage {
  readonly #hash: string;
  readonly #left: AbortSignal;
  readonly #url = absoluteUrlForPath("/accounts");
  readonly #sheet = document.querySelector<HTMLElement>(".entranceSheet")!;
  readonly #password = part<HTMLInputElement>("Password");

  constructor(hash: string, left: AbortSignal) {
    this.#hash = hash;
    this.#left = left;
    addPasswordToggle(this.#password);
    part("Form").addEventListener("submit", (event) => {
      event.preventDefault();
      void this.#logIn();
    });
    document.querySelector(".retryNotification")!.addEventListener("click", () => void this.#load());
    void this.#load();
  }

  async #load(): Promise<void> {
    this.#show();
    try {
      const fields = { notification_hash: this.#hash };
      const answer = await callProcedure("notify_get", fields, { url: this.#url, signal: this.#left });
      if (!this.#left.aborted) this.#showAnswer(answer);
    } catch (error) {
      // Leaving the page also cancels the request, and that is not an error to report.
      if (this.#left.aborted) return;
      reportCaughtError(error);
      this.#show("Failed");
    }
  }

  /** Shows one view; if omitted, the page is busy. */
  #show(view?: View): void {
    this.#sheet.ariaBusy = view ? null : "true";
    // Without a view, no name matches and all of them are hidden.
    for (const name of VIEWS) part(name).hidden = name !== view;
    if (!view) return;
    markPageReady();
    // The card is left out because #showCard focuses the password itself, after a delay.
    if (view !== "Card") part(view).querySelector<HTMLElement>(".button")!.focus();
  }

  #showAnswer(answer: NotificationAnswer): void {
    const { card, expired, gone, hash, logged_in, success, target } = answer;
    // The order matters. A successful answer with a card shows it even to a signed-in user, and
    // "gone" is tested before the general refusal, which would otherwise cover it. For example, {
    // success: "false", gone: "1" } shows "Gone", but { success: "false" } shows "Expired".
    if (card && success === "true") this.#showCard(answer);
    else if (gone) this.#show("Gone");
    else if (expired || success !== "true") this.#show("Expired");
    else if (logged_in) this.#open(hash, target);
    else this.#showCard(answer);
  }

  #showCard({
    already_logged_in,
    email = "",
    hash,
    icon,
    logged_in,
    name = "",
    target,
    text = "",
  }: NotificationAnswer): void {
    void loadAvatarPreview(this.#sheet.querySelector<HTMLElement>(".avatar"), icon);
    this.#sheet.querySelector(".notify-user-name")!.textContent = name;
    // Not translated, because a user's text may look like a marker
    this.#sheet.querySelector(".notifyText")!.textContent = text || lang("[[You have a bookmark reminder =6e1so1]]");
    part<HTMLInputElement>("Email").value = email;
    const action = part<HTMLAnchorElement>("LoggedInAction");
    // The form needs logged_in to be absent and the link needs it to be set, so they never appear
    // together.
    part("Form").hidden = logged_in !== undefined;
    action.hidden = !logged_in;
    action.href = targetPath(hash, target);
    this.#show("Card");
    if (!already_logged_in) setTimeout(() => this.#left.aborted || this.#password.focus(), FOCUS_AFTER);
  }

  async #logIn(): Promise<void> {
    const button = q(part("Form")).find(".primary");
    // Ignores a second submit, such as Enter pressed twice, while the first is still running.
    if (button.hasClass("buttonLoading")) return;
    clearFieldErrors(part("Form"));
    button.buttonLoading();
    let answer: AnswerOf<"notify_login"> | undefined;
    try {
      const fields = { notification_hash: this.#hash, password: this.#password.value };
      answer = await callProcedure("notify_login", fields, { url: this.#url, signal: this.#left });
      // Waits until the session is stored, because the account opened below needs it.
      if ("token" in answer && answer.token) await SessionStore.write(answer.token);
    } catch (error) {
      if (!this.#left.aborted) reportCaughtError(error);
    }
    if (this.#left.aborted) return;
    button.buttonStopLoading();
    if (answer?.success === "true") {
      this.#open(answer.hash, answer.target);
      return;
    }
    // The first entry other than "success" is taken as the message: { success: "false", password:
    // "Wrong" } shows "Wrong". After a failed request there are no entries, so FAILED is shown.
    const [, message] = Object.entries(answer ?? {}).find(([name]) => name !== "success") ?? [];
    showFieldError(this.#password, typeof message === "string" ? message : FAILED);
    this.#password.select();
    this.#sheet.classList.add("shake");
    setTimeout(() => this.#sheet.classList.remove("shake"), SHAKE_TIME);
  }

  #open(hash: string | undefined, target: string | undefined): void {
    // An invalid hash isn't remembered, and targetPath then leads to the list of accounts.
    if (isAccountHash(hash)) rememberAccount(hash);
    forward(targetPath(hash, target));
  }
}
