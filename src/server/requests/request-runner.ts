/**
 * The two request entries of screens with an account: `irequest` binds a request to the open account, repeats it when
 * the server stumbles and reads its answer; `arequest` also lets a later request take the place of a waiting one. Both
 * hold requests back while the network is gone. They end in `request`.
 */

import { AppState, registerUnsaved } from "../state/index.ts";
import { AccountRequest, type AccountRequestOptions, wantedCheck } from "./account-request.ts";
import { attachAccountSaveGuard } from "./attach-guard.ts";
import { discard } from "./request.ts";
import { unsavedChanges, watchLeaving } from "./request-guard.ts";
import type { AccountRequestParams } from "./request-params.ts";
import { requestServices } from "./request-services.ts";

interface WaitingRequest {
  /** Ends the wait: sends the request if it is still wanted. */
  send(): void;
  /** Ends the wait without sending. */
  drop(): void;
}

let installed = false;
let offline = false;
/** Requests made while the network was gone, in the order of their calls. */
const held = new Map<unknown, WaitingRequest>();
/** Requests whose time hasn't come, by queue key; one without a key by itself. */
const staggered = new Map<unknown, WaitingRequest>();

/** Whether requests wait for the network. */
export function isOffline(): boolean {
  return offline;
}

/** Begins a screen whose requests belong to an account. The first call installs the runner in the page. */
export function installRequestRunner(): void {
  // Still set by the account that was left, it would drop every request of the next one.
  AppState.bookmarks.unloading = false;
  watchLeaving();
  if (installed) return;
  installed = true;
  requestServices().prepareBookmarkRequest = attachAccountSaveGuard;
  // For the life of the page: changes wait for the network on any screen.
  window.addEventListener("offline", () => {
    offline = true;
  });
  window.addEventListener("online", () => {
    offline = false;
    for (const request of [...held.values()]) request.send();
  });
  registerUnsaved({ count: () => unsavedChanges().length, save, drop }, new AbortController().signal);
}

/** Sends what waits for its time. What waits for the network is under way no more than it was. */
async function save(): Promise<void> {
  for (const request of [...staggered.values()]) request.send();
  if (!offline) await Promise.all(unsavedChanges().map((guard) => guard.ended));
}

function drop(): void {
  for (const guard of unsavedChanges()) guard.abort();
}

/**
 * Sends a request that belongs to the open account. Resolves as `request` does, or with nothing at once when the
 * request has to wait for the network.
 */
export async function irequest<Answer>(
  this: unknown,
  given: AccountRequestParams<Answer>,
  options: AccountRequestOptions = {},
): Promise<Response | undefined> {
  const params = prepare(given);
  if (!offline) return new AccountRequest(params, this, options).send();
  return holdBack(params, this, () => irequest.call(this, params, options));
}

/**
 * Sends a request as `irequest` does, but none while the account is being left. One with `stagger` waits, and a later
 * one with the same `sync` key takes its place.
 */
export async function arequest<Answer>(
  this: unknown,
  given: AccountRequestParams<Answer>,
): Promise<Response | undefined> {
  const params = prepare(given);
  const { accountSave: guard, force, stagger } = params;
  if (offline) return holdBack(params, this, () => arequest.call(this, params));
  if (AppState.bookmarks.unloading && !force && !guard) return undefined;
  if (guard?.signal.aborted) return discard(params, this);
  if (!stagger) return irequest.call(this, params);

  const key = params.sync ?? params;
  staggered.get(key)?.drop();
  const waiting = wait(staggered, key, params, this, () => {
    // Without a network it goes on waiting, and can still be replaced.
    if (!offline) params.stagger = undefined;
    return arequest.call(this, params);
  });
  setTimeout(waiting.send, stagger);
  return undefined;
}

/** A copy for the entries to change, bound to the open account. Callers may send theirs again. */
function prepare({ ...params }: AccountRequestParams): AccountRequestParams {
  if (params.post) params.post = { ...params.post };
  attachAccountSaveGuard(params);
  return params;
}

async function holdBack(params: AccountRequestParams, context: unknown, send: () => unknown): Promise<undefined> {
  if (params.accountSave?.signal.aborted) return discard(params, context);
  wait(held, params, params, context, send);
  return undefined;
}

/** Puts a request on a waiting list. It leaves the list by itself when its guard is aborted. */
function wait(
  list: Map<unknown, WaitingRequest>,
  key: unknown,
  params: AccountRequestParams,
  context: unknown,
  send: () => unknown,
): WaitingRequest {
  const isWanted = wantedCheck(params);
  const ended = new AbortController();
  const end = (next: () => unknown) => () => {
    if (ended.signal.aborted) return;
    ended.abort();
    list.delete(key);
    next();
  };
  const waiting = {
    send: end(() => isWanted() && send()),
    drop: end(() => discard(params, context)),
  };
  params.accountSave?.signal.addEventListener("abort", waiting.drop, { once: true, signal: ended.signal });
  list.set(key, waiting);
  return waiting;
}
