/**
 * Gives a request its guard and the fields that the account's endpoint expects. The request runner has `request` call
 * this for every request; entries that hold a request back call it first, so that it belongs to the moment of its call.
 */

import { onlyReads } from "../../../shared/protocol/index.ts";
import { AppState } from "../state/index.ts";
import { procedureOf, resolveOperations } from "./request.ts";
import { type AccountSaveGuard, createAccountSaveGuard } from "./request-guard.ts";
import type { RequestParams } from "./request-params.ts";
import { requestServices } from "./request-services.ts";

/** Queues of this name are kept apart by account. */
const QUEUE_PREFIX = "account:";

/** Tells the server that the request follows the account's rules: a cursor, and events in the answer. */
const ACCOUNT_REQUEST = "account_request";

/** Whether an address is an account's endpoint. */
export function isAccountAddress(address: string | undefined): boolean {
  return address?.includes("/bookmarks/") ?? false;
}

/**
 * Binds a request to the open account; doing it again changes nothing. `prepared` false means that the request still
 * has to be put together, and ends with its screen until then.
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
  // Now and not when its turn comes: by then another account may be open.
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
    // Changes of people go out in their order. Only files, which have to be prepared first, have no queue.
    isChange: write && !params.isKept && (params.sync !== undefined || !prepared),
  });
  // It would reach another account than the open one: it ends as canceled before it is sent.
  if (state.unloading || (isAccountAddress(url) && url !== state.url())) guard.abort();
  return guard;
}
