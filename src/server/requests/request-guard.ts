/**
 * Binds requests and long operations to the account and the screen that started them. Nothing from an account that was
 * closed reaches the next one, but saves that are under way are still completed. `request` checks the guard of each
 * request; screens use a read guard to find out after an `await` whether they are still shown.
 */
import { canceledRequestError, codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { AppState, type SyncEngine } from "../state/index.ts";

/** How long a save may continue after its screen was closed, in milliseconds */
const TIME_TO_FINISH = 30_000;

const HASH_IN_ADDRESS = /\/bookmarks\/[^?#]*\/acc\/([a-z0-9]{30})(?:[/?#]|$)/i;

const liveGuards = new Set<AccountSaveGuard>();
/** By account hash: how often its requests were canceled, and in which page generation the last time */
const invalidations = new Map<string, { count: number; pageGeneration: number }>();
/** Accounts whose server accepts no more requests of this version, until the page is reloaded */
const stoppedAccounts = new Set<string>();
/** Increases whenever an account is closed, or a screen with an account starts. */
let pageGeneration = 0;
let watchesLeaving = false;
/** The page is about to reload, so its last saves no longer wait for the sync engine. */
let isPageEnding = false;

/** How often an account was closed in this page */
export let accountCloseCount = 0;

export interface GuardOptions {
  /** The account endpoint by default */
  url?: string;
  /** False for operations that only read: they end as soon as their screen is closed. */
  write?: boolean;
  /** Whether the write is ready to be sent. If not, it is canceled like a read. */
  prepared?: boolean;
  /** The request loads the account, and therefore changes the hash of the open account itself. */
  loadingAccount?: boolean;
  /** The user has made this change, so the page waits for it before it closes. */
  isChange?: boolean;
}

export class AccountSaveGuard {
  /** The hash of the account that the request belongs to */
  readonly hash: string;
  readonly url: string;
  /** The sync engine, its cursor, and whether the account was encrypted, when the guard was created */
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
  /** Aborted when the guard has finished, to stop listening to other signals */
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

  /** Whether this is a change that is ready to be sent or being sent */
  get isUnsavedChange(): boolean {
    return this.#isChange && this.#prepared && liveGuards.has(this);
  }

  /** Resolves when the guard has ended, whatever the result. */
  get ended(): Promise<unknown> {
    const { signal } = this.#finished;
    if (signal.aborted) return Promise.resolve();
    return new Promise((resolve) => signal.addEventListener("abort", resolve, { once: true }));
  }

  /** Whether the account still accepts this request, even if its screen was closed */
  #isAllowed(): boolean {
    const invalidation = invalidations.get(this.hash);
    return (
      !stoppedAccounts.has(this.hash) &&
      (invalidation?.count ?? 0) === this.#invalidations &&
      invalidation?.pageGeneration !== this.#pageGeneration &&
      Date.now() < this.#deadline
    );
  }

  /** Whether the account and the screen are still the same. Check this after every `await`. */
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

  /** Call this when the request is done. */
  finish(): void {
    clearTimeout(this.#leaveTimer);
    liveGuards.delete(this);
    this.#finished.abort();
  }

  abort(): void {
    this.#abort.abort(canceledRequestError());
    this.finish();
  }

  /** Aborts with the reason of another signal. */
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

  /** Throws if the account no longer accepts requests, or the reason if the request was aborted. */
  requireAllowed(): void {
    if (!this.#isAllowed()) throw canceledRequestError();
    this.signal.throwIfAborted();
  }

  /** Throws if the account or the screen has changed. */
  requireCurrent(): void {
    this.requireAllowed();
    if (!this.isCurrent()) throw canceledRequestError("The account or the screen has changed.");
  }

  /** Resolves with the promise's value if the account and the screen are still the same. */
  async waitView<Value>(promise: Value | PromiseLike<Value>): Promise<Value> {
    const value = await promise;
    this.requireCurrent();
    return value;
  }

  /** Marks a write as ready to be sent, so that it is completed even if its screen is closed. */
  markPrepared(): void {
    this.requireCurrent();
    this.#prepared = true;
  }

  /** Called when the screen is closed: writes that are ready get some time to finish, everything else ends. */
  leaveView(): void {
    if (!liveGuards.has(this) || this.#leaveTimer !== undefined) return;
    if (!this.isWrite || !this.#prepared) {
      this.abort();
      return;
    }
    this.#deadline = Date.now() + TIME_TO_FINISH;
    this.#leaveTimer = setTimeout(() => this.abort(), TIME_TO_FINISH);
  }

  /** The last check before a request is sent. Writes wait here until the sync engine has applied everything. */
  async beforeSend(): Promise<void> {
    this.requireAllowed();
    if (this.isWrite && this.isCurrent() && !isPageEnding) {
      try {
        await this.sync?.beforeSave?.();
      } catch (error) {
        // The sync engine has ended with the account, but the change should still be saved there.
        if (codeOf(error) !== REQUEST_CANCELED || this.isCurrent()) throw error;
      }
    }
    this.requireAllowed();
  }
}

function accountEndpointNow(): string {
  return AppState.bookmarks.url?.() ?? "";
}

/** Registers a hook that runs when the account is closed, once the page has such hooks. */
export function watchLeaving(): void {
  const { setUnloading } = AppState.bookmarks;
  if (watchesLeaving || !setUnloading) return;
  watchesLeaving = true;
  setUnloading(() => {
    accountCloseCount++;
    pageGeneration++;
    for (const guard of [...liveGuards]) guard.leaveView();
  });
}

/** Creates a guard for one request or long operation. The caller has to finish it. */
export function createAccountSaveGuard(options: GuardOptions = {}): AccountSaveGuard {
  watchLeaving();
  return new AccountSaveGuard(options);
}

/** Returns a guard that only tells whether the account and the screen are unchanged. It doesn't have to be finished. */
export function createReadGuard(): AccountSaveGuard {
  const guard = createAccountSaveGuard({ write: false });
  liveGuards.delete(guard);
  return guard;
}

/** Starts a screen with an account. Everything that was started by earlier screens is outdated now. */
export function bumpRequestGeneration(): void {
  watchLeaving();
  pageGeneration++;
}

/** Returns the changes made in this page that the server hasn't confirmed yet. */
export function unsavedChanges(): AccountSaveGuard[] {
  return [...liveGuards].filter((guard) => guard.isUnsavedChange);
}

/** Call this when the page is about to be reloaded, or when it isn't reloaded after all. */
export function setPageEnding(isEnding: boolean): void {
  isPageEnding = isEnding;
}

/** Cancels all requests of an account, and rejects new ones until the next screen starts. */
export function invalidateAccountRequests(hash: string): void {
  if (!hash) return;
  invalidations.set(hash, { count: (invalidations.get(hash)?.count ?? 0) + 1, pageGeneration });
  for (const guard of [...liveGuards]) if (guard.hash === hash) guard.abort();
}

/**
 * Cancels all requests of an account and rejects new ones until the page is reloaded. Returns false if this was already
 * done.
 */
export function stopAccount(hash: string): boolean {
  if (stoppedAccounts.has(hash)) return false;
  stoppedAccounts.add(hash);
  invalidateAccountRequests(hash);
  return true;
}
