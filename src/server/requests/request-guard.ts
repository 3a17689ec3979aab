/**
 * Binds every request and every long operation to the account and the screen that started it, so that nothing of an
 * account that was left reaches the next one, while saves that were under way still arrive. `request` asks the guard of
 * each request; screens take a read guard to find out after a wait whether they are still wanted.
 */

import { canceledRequestError, codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { AppState, type SyncEngine } from "../state/index.ts";

/** How long a save may go on after its screen was left, in milliseconds. */
const TIME_TO_FINISH = 30_000;

const HASH_IN_ADDRESS = /\/bookmarks\/[^?#]*\/acc\/([a-z0-9]{30})(?:[/?#]|$)/i;

const liveGuards = new Set<AccountSaveGuard>();
/** By account hash: how often its requests were invalidated, and in which page generation the last time. */
const invalidations = new Map<string, { count: number; pageGeneration: number }>();
/** Accounts whose server takes no more requests of this version, until the page is loaded anew. */
const stoppedAccounts = new Set<string>();
/** Rises whenever an account is left and whenever a screen with an account begins. */
let pageGeneration = 0;
let watchesLeaving = false;
/** The page is about to be loaded anew: its last saves no longer wait for a tree that may never get up to date. */
let isPageEnding = false;

/** How often an account was left in this page. */
export let accountLeaves = 0;

export interface GuardOptions {
  /** The account endpoint unless given. */
  url?: string;
  /** False for what only reads: it ends as soon as its screen is left. */
  write?: boolean;
  /** Whether the write is ready to be sent; if not, it ends like a read. */
  prepared?: boolean;
  /** The request loads the account, and so changes the open account's hash itself. */
  loadingAccount?: boolean;
  /** Somebody has made this change and would miss it: the page waits for its end. */
  isChange?: boolean;
}

export class AccountSaveGuard {
  /** The account that the request belongs to. */
  readonly hash: string;
  readonly url: string;
  /** The sync engine, its cursor, and whether the account was encrypted, all at the time when the guard was made. */
  readonly sync: Partial<SyncEngine> | undefined;
  readonly syncCursor: number | undefined;
  readonly encrypted: boolean;
  readonly isWrite: boolean;
  #prepared: boolean;
  readonly #loadingAccount: boolean;
  readonly #isChange: boolean;
  readonly #endpoint = accountEndpointNow();
  readonly #openHash = AppState.bookmarks.hash;
  readonly #pageGeneration = pageGeneration;
  readonly #invalidations: number;
  readonly #abort = new AbortController();
  /** Ends the guard's interest in the signals of others. */
  readonly #finished = new AbortController();
  #leaveTimer: ReturnType<typeof setTimeout> | undefined;
  #deadline = Number.POSITIVE_INFINITY;

  constructor({ url, write = true, prepared = false, loadingAccount = false, isChange = false }: GuardOptions) {
    const { hash = "", key_check, proc, sync } = AppState.bookmarks;
    this.url = url ?? this.#endpoint;
    this.hash = HASH_IN_ADDRESS.exec(this.url)?.[1] ?? hash;
    this.sync = proc?.sync;
    this.syncCursor = sync;
    this.encrypted = Boolean(key_check);
    this.isWrite = write;
    this.#prepared = prepared;
    this.#loadingAccount = loadingAccount;
    this.#isChange = isChange;
    this.#invalidations = invalidations.get(this.hash)?.count ?? 0;
    liveGuards.add(this);
  }

  get signal(): AbortSignal {
    return this.#abort.signal;
  }

  /** A change that is ready to be sent, or on its way. */
  get isUnsavedChange(): boolean {
    return this.#isChange && this.#prepared && liveGuards.has(this);
  }

  /** Resolves when the guard's work is done, however it has ended. */
  get ended(): Promise<unknown> {
    const { signal } = this.#finished;
    if (signal.aborted) return Promise.resolve();
    return new Promise((resolve) => signal.addEventListener("abort", resolve, { once: true }));
  }

  /** Whether the account still takes this request, even if its screen was left. */
  #isAllowed(): boolean {
    const invalidation = invalidations.get(this.hash);
    return (
      !stoppedAccounts.has(this.hash) &&
      (invalidation?.count ?? 0) === this.#invalidations &&
      invalidation?.pageGeneration !== this.#pageGeneration &&
      Date.now() < this.#deadline
    );
  }

  /** Whether the account and the screen are still the same; to be asked after every wait. */
  isCurrent(): boolean {
    return (
      this.#isAllowed() &&
      codeOf(this.signal.reason) !== REQUEST_CANCELED &&
      pageGeneration === this.#pageGeneration &&
      !AppState.bookmarks.unloading &&
      accountEndpointNow() === this.#endpoint &&
      (this.#loadingAccount || AppState.bookmarks.hash === this.#openHash)
    );
  }

  /** Ends the guard when its work is done. */
  finish(): void {
    clearTimeout(this.#leaveTimer);
    liveGuards.delete(this);
    this.#finished.abort();
  }

  abort(): void {
    this.#abort.abort(canceledRequestError());
    this.finish();
  }

  /** Aborts for the reason that another signal gives. */
  abortFromSignal(signal: AbortSignal): void {
    this.#abort.abort(signal.reason);
    this.finish();
  }

  /** Aborts as soon as another signal does. */
  follow(signal: AbortSignal): void {
    if (signal.aborted) this.abortFromSignal(signal);
    else {
      const options = { once: true, signal: this.#finished.signal };
      signal.addEventListener("abort", () => this.abortFromSignal(signal), options);
    }
  }

  /** Throws when the account takes no more requests, and the reason of an abort. */
  requireAllowed(): void {
    if (!this.#isAllowed()) throw canceledRequestError();
    this.signal.throwIfAborted();
  }

  /** Throws when the account or the screen is no longer the same. */
  requireCurrent(): void {
    this.requireAllowed();
    if (!this.isCurrent()) throw canceledRequestError("The account or the screen has changed.");
  }

  /** The promise's value, if account and screen are still the same by then. */
  async waitView<Value>(promise: Value | PromiseLike<Value>): Promise<Value> {
    const value = await promise;
    this.requireCurrent();
    return value;
  }

  /** Says that the write is ready to be sent, so that it may finish after its screen was left. */
  markPrepared(): void {
    this.requireCurrent();
    this.#prepared = true;
  }

  /** Called when the screen is left: a write that is ready has some time to finish, everything else ends. */
  leaveView(): void {
    if (!liveGuards.has(this) || this.#leaveTimer !== undefined) return;
    if (!this.isWrite || !this.#prepared) {
      this.abort();
      return;
    }
    this.#deadline = Date.now() + TIME_TO_FINISH;
    this.#leaveTimer = setTimeout(() => this.abort(), TIME_TO_FINISH);
  }

  /** The last check before the request goes out; a write waits here for what the sync engine still has to apply. */
  async beforeSend(): Promise<void> {
    this.requireAllowed();
    if (this.isWrite && this.isCurrent() && !isPageEnding) {
      try {
        await this.sync?.beforeSave?.();
      } catch (error) {
        // The engine ended with its account, but the save is still wanted there.
        if (codeOf(error) !== REQUEST_CANCELED || this.isCurrent()) throw error;
      }
    }
    this.requireAllowed();
  }
}

function accountEndpointNow(): string {
  return AppState.bookmarks.url?.() ?? "";
}

/** Registers with what runs when an account is left, as soon as the page has it. */
export function watchLeaving(): void {
  const { setUnloading } = AppState.bookmarks;
  if (watchesLeaving || !setUnloading) return;
  watchesLeaving = true;
  setUnloading(() => {
    accountLeaves++;
    pageGeneration++;
    for (const guard of [...liveGuards]) guard.leaveView();
  });
}

/** A guard for one request or long operation; whoever takes it finishes it. */
export function createAccountSaveGuard(options: GuardOptions = {}): AccountSaveGuard {
  watchLeaving();
  return new AccountSaveGuard(options);
}

/** A guard that only tells whether the account and the screen are still the same. It needs no end. */
export function createReadGuard(): AccountSaveGuard {
  const guard = createAccountSaveGuard({ write: false });
  liveGuards.delete(guard);
  return guard;
}

/** Begins a screen with an account: whatever earlier ones have started is no longer current. */
export function bumpRequestGeneration(): void {
  watchLeaving();
  pageGeneration++;
}

/** The changes of this page that the server hasn't confirmed. */
export function unsavedChanges(): AccountSaveGuard[] {
  return [...liveGuards].filter((guard) => guard.isUnsavedChange);
}

/** Says that the page is about to be loaded anew, or that it stays after all. */
export function notePageEnding(isEnding: boolean): void {
  isPageEnding = isEnding;
}

/** Ends all requests of an account, and refuses new ones until the next screen begins. */
export function invalidateAccountRequests(hash: string): void {
  if (!hash) return;
  invalidations.set(hash, { count: (invalidations.get(hash)?.count ?? 0) + 1, pageGeneration });
  for (const guard of [...liveGuards]) if (guard.hash === hash) guard.abort();
}

/** Ends all requests of an account until the page is loaded anew. False when that has happened already. */
export function stopAccount(hash: string): boolean {
  if (stoppedAccounts.has(hash)) return false;
  stoppedAccounts.add(hash);
  invalidateAccountRequests(hash);
  return true;
}
