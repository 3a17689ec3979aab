/** Requests access to a public collection for an account that the visitor chooses. */
import type { AccessRequestAnswer } from "../../../../shared/protocol/index.ts";
import { syncStorageArea } from "../../../core/storage/index.ts";
import { clearPublicAccessRequest, loadPublicAccessRequest, sendPublicAccessRequest } from "../../../sharing/index.ts";
import { describeRequestFailure } from "../entrance/account-request.ts";
import { showApprovalOutcome, showChoice } from "../entrance/entrance-view.ts";
import type { AccountChoice, ChoicePage } from "./account-choice.ts";
import { REQUEST_FAILURE } from "./sign-in-approval.ts";

const FAILED = "[[Access request failed =pac9v1k]]";

/** There is no stored request, or it has expired. */
const NO_REQUEST = {
  title: "[[Access request unavailable =pa3w9mk]]",
  message: "[[Open the public Collection and request access again. =pa4hw1k]]",
};

/**
 * Works on a request that was stored before this page opened. The check reports when none is left,
 * and choosing an account loads it again, because storage may have changed while the list was
 * open. It then sends the request for that account and shows the answer.
 */
export class AccessRequestChoice implements AccountChoice {
  /**
   * Stays empty until an account is chosen, because the address comes from the stored request.
   */
  returnUrl = "";
  readonly #page: ChoicePage;

  constructor(page: ChoicePage) {
    this.#page = page;
  }

  show(): void {
    showChoice({
      eyebrow: "[[Restricted public Collection =pa4rk8t]]",
      prompt: "[[Select the Dovenix account that should send the Collection access request. =pa2gc7k]]",
      action: "[[Choose the account that asks for access. =u3sd13]]",
    });
  }

  async check(): Promise<void> {
    try {
      const stored = await loadPublicAccessRequest();
      if (!stored && !this.#page.left.aborted) showApprovalOutcome("error", NO_REQUEST);
    } catch (error) {
      syncStorageArea.handleError(error);
      this.#showFailure(error);
    }
  }

  /** Needs no confirmation, because nobody else benefits from the request. */
  isConfirmed(): boolean {
    return true;
  }

  async choose(email: string): Promise<void> {
    this.#page.markAccountRowBusy(email);
    // The handler returns nothing, so `undefined` means that loading failed and the failure has
    // been handled. Another falsy value means that no request is stored, which is handled
    // separately below.
    const stored = await loadPublicAccessRequest().catch((error: unknown) => {
      syncStorageArea.handleError(error);
      this.#showFailure(error);
    });
    if (stored === undefined || this.#page.left.aborted) return;
    if (!stored) {
      this.#page.clearAccountRowBusy();
      showApprovalOutcome("error", NO_REQUEST);
      return;
    }
    const { apiUrl, returnUrl, role } = stored;
    // Set before sending, so that the address is known even if the request fails.
    this.returnUrl = returnUrl;
    try {
      const answer = await sendPublicAccessRequest({ apiUrl, role, email });
      const isDone = answer.success === "true" || answer.already_has_access === "true";
      // A refused request stays stored, so the visitor can send it again or with another account.
      // Clearing isn't awaited and comes before the test for a left page: the request is finished
      // either way.
      if (isDone) clearPublicAccessRequest().catch(syncStorageArea.handleError);
      if (!this.#page.left.aborted) this.#showAnswer(answer);
    } catch (error) {
      this.#showFailure(error);
    }
  }

  /**
   * The flags are the string "true", not booleans. Existing access is tested first, so an answer
   * with both flags reports access rather than a new request. In the remaining cases the row is
   * released first, because the visitor may need the list again.
   */
  #showAnswer(answer: AccessRequestAnswer): void {
    if (answer.already_has_access === "true") {
      const title = "[[You have access =p9hbd8]]";
      showApprovalOutcome("approved", {
        title,
        message: "[[You can close this tab and open the Collection. =od8ert]]",
      });
    } else if (answer.success === "true") {
      const title = "[[Access requested =d5oqov]]";
      const message = "[[The author of the Collection decides about your request. You can close this tab. =wu0tfu]]";
      showApprovalOutcome("approved", { title, message });
    } else {
      this.#page.clearAccountRowBusy();
      if (answer.choose_account === "true") this.show();
      else if (answer.login_required === "true" || answer.account_required === "true") this.#page.openAddAccountForm();
      else if (answer.requests_closed === "true") {
        const title = "[[Access requests are closed =pa9d7yk]]";
        showApprovalOutcome("error", { title, message: "[[This Collection doesn’t accept requests. =y9ldc1]]" });
      } else {
        // `||` also passes over empty strings, so a blank message falls through to the error and
        // then to the general advice.
        const message = answer.message || answer.error || "[[Open the public Collection and try again. =pad3v6k]]";
        showApprovalOutcome("error", { title: FAILED, message, mayChooseAgain: true });
      }
    }
  }

  /**
   * Serves both the check and the choice. Nothing is shown once the page has been left.
   */
  #showFailure(error: unknown): void {
    if (this.#page.left.aborted) return;
    this.#page.clearAccountRowBusy();
    const message = describeRequestFailure(error, REQUEST_FAILURE);
    showApprovalOutcome("error", { title: FAILED, message, mayChooseAgain: true });
  }
}
