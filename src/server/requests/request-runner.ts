/**
 * The two functions for requests of screens with an account. `irequest` binds a request to the open account, repeats it
 * after errors of the server and reads its answer; `arequest` also lets a later request replace a waiting one. Both
 * hold requests back while there is no network, and end in `request`.
 */
import { needsNetwork } from "../../core/addresses/index.ts";
import { AppState, registerUnsaved } from "../state/index.ts";
import { AccountRequest, type AccountRequestOptions, wantedCheck } from "./account-request.ts";
import { attachAccountSaveGuard } from "./attach-guard.ts";
import { discard } from "./request.ts";
import { unsavedChanges, watchLeaving } from "./request-guard.ts";
import type { AccountRequestParams } from "./request-params.ts";
import { requestServices } from "./request-services.ts";

interface WaitingRequest {
  /** Ends the wait and sends the request if it is still wanted. */
  send(): void;
  /** Ends the wait without sending the request. */
  drop(): void;
}

let installed = false;
let offline = false;
/** Requests that are waiting for the network, in the order of their calls */
const held = new Map<unknown, WaitingRequest>();
/** Requests with a delay, by the name of their queue; those without a queue by themselves */
const staggered = new Map<unknown, WaitingRequest>();

/** Whether requests are waiting for the network */
export function isOffline(): boolean {
  return offline;
}

/** Starts a screen whose requests belong to an account. The first call installs the runner in the page. */
export function installRequestRunner(): void {
  // Otherwise the value of the last account would drop all requests of the next one.
  AppState.bookmarks.unloading = false;
  watchLeaving();
  if (installed) return;
  installed = true;
  requestServices().prepareBookmarkRequest = attachAccountSaveGuard;
  // Never removed, because changes wait for the network on every screen.
  window.addEventListener("offline", () => {
    offline = needsNetwork;
  });
  window.addEventListener("online", () => {
    offline = false;
    for (const request of [...held.values()]) request.send();
  });
  registerUnsaved({ count: () => unsavedChanges().length, save, drop }, new AbortController().signal);
}

/** Sends delayed requests now. Requests that wait for the network keep waiting. */
async function save(): Promise<void> {
  for (const request of [...staggered.values()]) request.send();
  if (!offline) await Promise.all(unsavedChanges().map((guard) => guard.ended));
}

function drop(): void {
  for (const guard of unsavedChanges()) guard.abort();
}

/**
 * Sends a request that belongs to the open account. Resolves like `request`, or immediately with undefined if the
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
 * Sends a request like `irequest`, but not while the account is being closed. A request with `stagger` waits, and is
 * replaced by a later one with the same `sync` key.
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
    // Without a network, the request keeps waiting and can still be replaced.
    if (!offline) params.stagger = undefined;
    return arequest.call(this, params);
  });
  setTimeout(waiting.send, stagger);
  return undefined;
}

/** A copy that is bound to the open account, because callers may use their options again */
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

/** Adds a request to a waiting list. It is removed automatically if its guard is aborted. */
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
