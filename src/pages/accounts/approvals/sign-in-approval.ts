/**
 * Approves the sign-in of another program: the browser extension, a command line program, the desktop application or
 * another browser. It has created a request on the server, which is approved here, in a browser, for one of the
 * accounts.
 */
import { APPROVAL_CLOSED, APPROVAL_PATHS, type ApprovalAnswer } from "../../../../shared/protocol/index.ts";
import { serverAddress } from "../../../core/addresses/index.ts";
import { absoluteUrlForPath } from "../../../core/routing/index.ts";
import { acceleratorLabel, validateAccelerator } from "../../../desktop/index.ts";
import { type PostFields, postToAddress } from "../../../server/requests/index.ts";
import { describeRequestFailure } from "../entrance/account-request.ts";
import { showApprovalOutcome, showChoice } from "../entrance/entrance-view.ts";
import type { SignInApproval } from "../entrance/read-entrance.ts";
import { setViewText } from "../entrance-frame/index.ts";
import type { AccountChoice, ChoicePage } from "./account-choice.ts";
import { type ApprovalTexts, approvalTexts } from "./approval-texts.ts";

/**
 * Also used by `AccessRequestChoice` for its own failures.
 */
export const REQUEST_FAILURE = "[[Approval request failed. =4znyjb]]";

/**
 * Milliseconds until the class is removed. While it is still set, adding it again wouldn't restart
 * the animation.
 */
const SHAKE_TIME = 600;

/**
 * Sends a request to the address for this kind of approval. Programs have their own addresses, which need no procedure
 * name.
 */
export function postApprovalRequest(
  step: "status" | "approve",
  { kind }: Pick<SignInApproval, "kind">,
  fields: PostFields,
): Promise<ApprovalAnswer> {
  if (kind === "extension") {
    return postToAddress(absoluteUrlForPath("/accounts"), { ...fields, proc: `extension_auth_${step}` });
  }
  // The step is appended directly to the path, so for "cli" the address ends in `/cli/auth-status`
  // or `/cli/auth-approve`.
  return postToAddress(`${serverAddress}${APPROVAL_PATHS[kind]}${step}`, fields);
}

/**
 * Opening the page leads to the check, which shows an outcome at once unless the request is still
 * pending or needs a sign-in. Choosing an account then sends the approval. After each wait the
 * page may have been left, so nothing is shown before that has been tested.
 */
export class ApprovalChoice implements AccountChoice {
  readonly #approval: SignInApproval;
  readonly #page: ChoicePage;
  readonly #texts: ApprovalTexts;
  /**
   * Looked up once on construction, so the element must be in the document by then.
   */
  readonly #confirmation = document.querySelector<HTMLElement>(".extensionAuthSelectConfirm")!;

  constructor(approval: SignInApproval, page: ChoicePage) {
    this.#approval = approval;
    this.#page = page;
    this.#texts = approvalTexts(approval.kind, approval.origin);
  }

  show(): void {
    showChoice(this.#texts);
    setViewText(this.#confirmation.querySelector("span"), this.#texts.confirmation);
    this.#confirmation.hidden = false;
    // A tick counts for one showing of the choice, so returning to the accounts requires a new
    // confirmation.
    this.#box.checked = false;
  }

  /**
   * A pending request changes nothing and leaves the accounts as they are. An answer with none of
   * the known flags is treated as a refusal.
   */
  async check(): Promise<void> {
    const { id } = this.#approval;
    try {
      const answer = await postApprovalRequest("status", this.#approval, { request: id });
      if (this.#page.left.aborted) return;
      if (answer.approved === "true") this.#showSuccess();
      else if (answer.login_required === "true") this.#page.openAddAccountForm();
      else if (answer.pending !== "true") this.#showRefusal(answer);
    } catch (error) {
      this.#showFailure(error);
    }
  }

  isConfirmed(): boolean {
    if (this.#box.checked) return true;
    this.#confirmation.classList.add("shake");
    setTimeout(() => this.#confirmation.classList.remove("shake"), SHAKE_TIME);
    this.#confirmation.scrollIntoView({ block: "center" });
    this.#box.focus();
    return false;
  }

  async choose(email: string): Promise<void> {
    // Tested here as well, so the `confirm` field below is never sent without the tick, whoever
    // calls this method.
    if (!this.isConfirmed()) return;
    const { id } = this.#approval;
    this.#page.markAccountRowBusy(email);
    try {
      const answer = await postApprovalRequest("approve", this.#approval, { request: id, confirm: "1", email });
      if (this.#page.left.aborted) return;
      // Either flag counts as approved here, whereas the status check accepts only `approved`.
      if (answer.success === "true" || answer.approved === "true") {
        this.#showSuccess();
        return;
      }
      // Every remaining answer leaves the visitor with something to do, so the row is released
      // before the cases are told apart.
      this.#page.clearAccountRowBusy();
      if (answer.choose_account === "true") this.show();
      else if (answer.login_required === "true") this.#page.openAddAccountForm();
      else this.#showRefusal(answer);
    } catch (error) {
      this.#page.clearAccountRowBusy();
      this.#showFailure(error);
    }
  }

  get #box(): HTMLInputElement {
    return this.#confirmation.querySelector("input")!;
  }

  #showSuccess(): void {
    const { hotkey, origin } = this.#approval;
    // The hotkey comes from the address and is validated before it is labelled. Without a usable
    // label the shortcut is empty, and the usual next step is shown instead of the one about the
    // desktop app.
    const shortcut = origin === "desktop" ? acceleratorLabel(validateAccelerator(hotkey)) : "";
    const { next, success } = this.#texts;
    const message = shortcut ? "[[Open the Dovenix desktop app: your account opens automatically. =pkg0hk]]" : next;
    showApprovalOutcome("approved", { title: success, message, shortcut });
  }

  /**
   * A closed request can't succeed with another account, so choosing again isn't offered and the
   * advice to start over moves to the details. Otherwise the first non-empty text of message,
   * error and advice is shown.
   */
  #showRefusal({ error, failure, message }: ApprovalAnswer): void {
    const { refusal, retry } = this.#texts;
    const isClosed = failure === APPROVAL_CLOSED;
    showApprovalOutcome("error", {
      title: refusal,
      message: isClosed
        ? "[[This request has expired or has already been answered. =k9lyue]]"
        : message || error || retry,
      details: isClosed ? retry : "",
      mayChooseAgain: !isClosed,
    });
  }

  /**
   * Here the advice stays the main message and the cause goes to the details. Choosing again is
   * offered, because a failed request says nothing about whether the approval is still open.
   */
  #showFailure(error: unknown): void {
    if (this.#page.left.aborted) return;
    const { refusal, retry } = this.#texts;
    const details = describeRequestFailure(error, REQUEST_FAILURE);
    showApprovalOutcome("error", { title: refusal, message: retry, details, mayChooseAgain: true });
  }
}
