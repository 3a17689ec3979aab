/**
 * Adds the guard and the fields that the account's endpoint expects. `request` calls this for every request. Code that
 * delays a request calls it first, so that the request belongs to the account that was open at that time.
 */
import { onlyReads } from "../../../shared/protocol/index.ts";
import { AppState } from "../state/index.ts";
import { procedureOf, resolveOperations } from "./request.ts";
import { type AccountSaveGuard, createAccountSaveGuard } from "./request-guard.ts";
import type { RequestParams } from "./request-params.ts";
import { requestServices } from "./request-services.ts";

/** The prefix of queues that are separate for each account */
const QUEUE_PREFIX = "account:";

/**
 * Tells the server that the request follows the rules for accounts: it sends a cursor, and the answer may contain
 * events.
 */
const ACCOUNT_REQUEST = "account_request";

/** Whether an address is an account's endpoint */
export function isAccountAddress(address: string | undefined): boolean {
  return address?.includes("/bookmarks/") ?? false;
}

/**
 * Binds a request to the open account. Further calls change nothing. With `prepared: false` the request isn't complete
 * yet, and is canceled if its screen is closed before it is.
 */
export function attachAccountSaveGuard(params: RequestParams, { prepared = true } = {}): void {
  params.url ||= requestServices().absoluteUrlForPath();
  params.accountSave ??= guardFor(params, prepared);
  const { accountSave: guard, formData, post, signal } = params;
  if (!guard) return;

  if (isAccountAddress(guard.url)) {
    if (post) post[ACCOUNT_REQUEST] = "1";
    formData?.set(ACCOUNT_REQUEST, "1");
    if (procedureOf(params) !== "load" && guard.syncCursor !== undefined) {
      if (post) post["sync"] ??= guard.syncCursor;
      if (formData && !formData.has("sync")) formData.set("sync", String(guard.syncCursor));
    }
  }
  if (params.sync && !params.sync.startsWith(QUEUE_PREFIX)) {
    params.sync = `${QUEUE_PREFIX}${guard.hash || guard.url}:${params.sync}`;
  }
  // Do this now, because another account may be open when it is the request's turn.
  if (post) resolveOperations(post);
  if (signal && signal !== guard.signal) guard.follow(signal);
  params.signal = guard.signal;
}

function guardFor(params: RequestParams, prepared: boolean): AccountSaveGuard | undefined {
  const { url = "" } = params;
  const state = AppState.bookmarks;
  if (!state.url || !(isAccountAddress(url) || url.includes("/w/"))) return undefined;
  const procedure = procedureOf(params);
  const write = Boolean(params.post || params.formData) && !onlyReads(procedure, params.post);
  const guard = createAccountSaveGuard({
    url,
    prepared,
    write,
    loadingAccount: procedure === "load",
    // Changes are sent in order. Only file uploads, which have to be prepared first, have no queue.
    isChange: write && !params.isKept && (params.sync !== undefined || !prepared),
  });
  // The request would reach another account than the open one, so it is canceled.
  if (state.unloading || (isAccountAddress(url) && url !== state.url())) guard.abort();
  return guard;
}
