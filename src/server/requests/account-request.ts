/**
 * One request of an account, from the call of `irequest` to its callbacks. This handles what `request` doesn't: errors
 * of the server that can be repeated, refusals, and the end of the account's work in this page.
 */
import { type Answer, ENCRYPTION_CHANGED, isYes } from "../../../shared/protocol/index.ts";
import { canceledRequestError, codeOf } from "../../core/errors/index.ts";
import { forward } from "../../core/routing/index.ts";
import { AppState, forgetKeys, storeUnsaved, unsavedCount } from "../state/index.ts";
import { isAccountAddress } from "./attach-guard.ts";
import { makeRetryMarker, type RetryMarker, request } from "./request.ts";
import { accountCloseCount, invalidateAccountRequests } from "./request-guard.ts";
import type { AccountRequestParams, RequestParams } from "./request-params.ts";
import { reportFailure, requestServices } from "./request-services.ts";
import {
  isRefreshRequired,
  parseClientUpdateRequired,
  reloadForRefresh,
  stopForClientUpdate,
} from "./server-demands.ts";
import { SessionStore } from "./session-token.ts";

declare global {
  /** Set by the accounts screens of the desktop application */
  var dovenixDesktopAccounts: { routeAfterDenial?(accountHash: string): string | undefined } | undefined;
}

const SAVE = "bookmark-save";
const QUICK_RETRIES = 3;
const QUICK_RETRY_WAIT = 500;

const NOT_SAVED = "[[Changes could not be saved. Please try again. =lbedits1]]";
const NOT_LOADED = "[[Loading error. Reload the page. =bb13d5]]";
const NOT_READABLE = "[[Loading error; reload the page. =b91f5e]]";

export interface AccountRequestOptions {
  /** How many of the quick retries are already used up; 3 allows none. */
  quick_fail_retry?: number;
}

/**
 * Returns a function that tells later whether a request is still wanted. A request without a guard belongs to the
 * screen that sent it.
 */
export function wantedCheck({ accountSave: guard }: RequestParams): () => boolean {
  const leaves = accountCloseCount;
  return () => (guard ? !guard.signal.aborted : !AppState.bookmarks.unloading && accountCloseCount === leaves);
}

export class AccountRequest {
  readonly #params: AccountRequestParams;
  readonly #context: unknown;
  readonly #isWanted: () => boolean;
  readonly #leaves = accountCloseCount;
  readonly #engine = AppState.bookmarks.proc?.sync;
  #quickRetries: number;
  /** The argument of the last callback */
  #answer: unknown = null;
  #isDenied = false;
  #hasRetried = false;

  constructor(params: AccountRequestParams, context: unknown, { quick_fail_retry = 0 }: AccountRequestOptions) {
    this.#params = params;
    this.#context = context;
    this.#quickRetries = quick_fail_retry;
    this.#isWanted = wantedCheck(params);
  }

  send(): Promise<Response | undefined> {
    const { failureCategory, response } = this.#params;
    const params: RequestParams<string> = {
      ...this.#params,
      // Read as text, because an empty answer counts as no answer.
      json: false,
      cross: true,
      bookmarkCallbacksGuarded: true,
      success: (text) => this.#succeed(text),
      failure: (answer, status, error) => this.#fail(answer, status, error),
      response: (_text, sent, status) => {
        if (!this.#isDenied) return response?.call(this.#context, this.#answer, sent, status);
        return undefined;
      },
    };
    if (failureCategory === SAVE) {
      params.preRequestChecksGuard = true;
      params.preRequest = (sent) => this.#beforeSave(sent);
    }
    return request.call(this.#context, params);
  }

  #isCurrent(): boolean {
    return this.#params.accountSave?.isCurrent() ?? true;
  }

  /** Saves wait for the sync engine, and are sent even if their screen is closed in the meantime. */
  async #beforeSave(sent: RequestParams): Promise<unknown> {
    const { accountSave: guard, preRequest } = this.#params;
    const check = () => {
      guard?.requireAllowed();
      if (!guard && this.#leaves !== accountCloseCount) throw canceledRequestError("Bookmark account was closed.");
    };
    check();
    await (guard ? guard.beforeSend() : this.#engine?.beforeSave?.());
    check();
    const result = await preRequest?.call(this.#context, sent);
    check();
    return result;
  }

  async #succeed(text: string): Promise<unknown> {
    const { accountSave: guard, json, post, success } = this.#params;
    if (!this.#isCurrent()) return undefined;
    if (!text) return this.#retrySoon() ?? this.#callFailure(text, 200, new Error("Empty response after retries."));

    let answer: unknown = text;
    if (json !== false) {
      try {
        answer = JSON.parse(text);
      } catch (error) {
        this.#notify(NOT_READABLE);
        await this.#callFailure(text, 200, error);
        throw error;
      }
    }
    const demand = this.#clientUpdateDemand(answer);
    if (demand) return stopForClientUpdate(demand, guard?.hash);
    if (isRefreshRequired(answer)) {
      // The answer also says whether the change was made, which its caller has to know even if the page reloads.
      if (guard?.isWrite) await success?.call(this.#context, answer, guard);
      return reloadForRefresh();
    }

    const services = requestServices();
    const capacityFailure = services.describeCapacityFailure?.(answer, String(post?.["proc"] ?? ""));
    if (capacityFailure) void services.reportClientError(capacityFailure);
    if (guard?.hash && hasNoAccount(answer) && post?.["proc"] !== "load") return this.#leaveDeleted(guard.hash);
    if (isSignedOut(answer)) return this.#retryOnce() ?? this.#deny(answer as Answer);
    // While the account's encryption is being changed, unsaved text waits on the device.
    const isLost = isRefused(answer) && !services.answerHasFlag?.(answer) && codeOf(answer) !== ENCRYPTION_CHANGED;
    if (this.#params.failureCategory === SAVE && isLost) {
      this.#notify(NOT_SAVED);
    }
    this.#answer = answer;
    return success?.call(this.#context, answer, guard);
  }

  #fail(answer: unknown, status: number, error: unknown): unknown {
    const demand = this.#clientUpdateDemand(answer);
    if (demand) return stopForClientUpdate(demand, this.#params.accountSave?.hash);
    if (status >= 500 && status < 600) {
      const retry = error ? undefined : this.#retrySoon();
      if (retry) return retry;
    } else if (status > 0 && !requestServices().answerHasFlag?.(answer)) {
      this.#notify(NOT_LOADED);
    }
    return this.#callFailure(answer, status, error);
  }

  #callFailure(answer: unknown, status: number, error?: unknown): unknown {
    return this.#isCurrent() ? this.#params.failure?.call(this.#context, answer, status, error) : undefined;
  }

  /** Repeats the request after an error of the server, or reports that all retries are used up. */
  #retrySoon(): RetryMarker | undefined {
    if (!this.#isWanted()) return undefined;
    if (this.#quickRetries < QUICK_RETRIES) {
      this.#quickRetries++;
      return makeRetryMarker(QUICK_RETRY_WAIT, this.#isWanted);
    }
    this.#notify(NOT_LOADED);
    reportFailure("The server didn't answer:", new Error(requestServices().lang(NOT_LOADED)));
    return undefined;
  }

  #notify(text: string): void {
    if (!this.#isCurrent()) return;
    const { lang, hard_message } = requestServices();
    const category = this.#params.failureCategory;
    hard_message(lang(category === SAVE ? NOT_SAVED : text), { priority: "P0", category });
  }

  #clientUpdateDemand(answer: unknown) {
    const { accountSave: guard, url } = this.#params;
    return isAccountAddress(url) && guard && this.#isCurrent() ? parseClientUpdateRequired(answer) : null;
  }

  /**
   * Repeats the request once with the session that is stored by now, because another window may have replaced the one
   * that was sent.
   */
  #retryOnce(): RetryMarker | undefined {
    if (this.#hasRetried) return undefined;
    this.#hasRetried = true;
    SessionStore.doubt();
    return makeRetryMarker(0, this.#isWanted);
  }

  /** Closes a deleted account. Until everything has been cleaned up, other requests may get the same answer. */
  #leaveDeleted(hash: string): void {
    this.#isDenied = true;
    invalidateAccountRequests(hash);
    requestServices().leaveDeletedAccount?.(hash);
  }

  /** Leaves the page, because the account is no longer signed in on this device. */
  async #deny({ forget_keys }: Answer): Promise<void> {
    this.#isDenied = true;
    const hash = this.#params.accountSave?.hash ?? "";
    const isOpen = hash === AppState.bookmarks.hash;
    if (isOpen) await storeUnsaved();
    if (isYes(forget_keys)) await forgetKeys(hash);
    // The user may still be typing. Moves can't be kept on the device, so don't wait for them.
    for (let tries = 0; isOpen && tries < 3 && unsavedCount(); tries++) await storeUnsaved();
    forward(globalThis.dovenixDesktopAccounts?.routeAfterDenial?.(hash) || "/accounts");
  }
}

function isSignedOut(answer: unknown): boolean {
  return typeof answer === "object" && Boolean((answer as Answer | null)?.redirect_to_login);
}

/**
 * Requests that load an account handle this themselves, because the account may never have existed. If a change was
 * made, `not_found` refers to something else, such as the person who should get access to a collection.
 */
function hasNoAccount(answer: unknown): boolean {
  if (typeof answer !== "object") return false;
  const { not_found, success } = (answer ?? {}) as Answer;
  return isYes(not_found) && !isYes(success);
}

/** Whether an answer says that the request has changed nothing */
export function isRefused(answer: unknown): boolean {
  if (typeof answer !== "object" || answer === null) return false;
  const { error, failure, success } = answer as { error?: unknown; failure?: unknown; success?: unknown };
  return success === false || success === "false" || Boolean(error || failure);
}
