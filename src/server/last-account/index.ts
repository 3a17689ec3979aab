/**
 * Which account was opened last on this device, so that the next start opens it by itself. The accounts page reads it;
 * every screen that opens an account or leaves it writes it.
 */
import { sessionStorageArea, syncStorageArea } from "../../core/storage/index.ts";

declare global {
  /** Set by a native host that keeps the accounts itself; the desktop application leaves that to the page. */
  var dovenixHostAccounts: { opensLastAccount(): Promise<boolean>; select(accountHash: string): unknown } | undefined;
}

const LAST_ACCOUNT = "last_access_hash";
/** Kept for the window's session alone: whoever comes back to the accounts page wants to see it. */
const OPENED = "dovenix_account_opened";

/** Whether a text from an answer, an address or the storage names an account. Nothing else becomes a path. */
export function isAccountHash(value: unknown): value is string {
  return typeof value === "string" && /^[0-9a-z]{30}$/.test(value);
}

/**
 * The account to open without asking, or "" when there is none or one has been opened since the start. An address may ask
 * for another one than the last.
 */
export async function accountToReopen(asked = ""): Promise<string> {
  const host = globalThis.dovenixHostAccounts;
  try {
    if (host ? !(await host.opensLastAccount()) : await sessionStorageArea.get(OPENED)) return "";
    const hash = asked || (await syncStorageArea.get(LAST_ACCOUNT));
    return isAccountHash(hash) ? hash : "";
  } catch (error) {
    syncStorageArea.handleError(error);
    return "";
  }
}

/** Remembers an account that opens. */
export function rememberAccount(hash: string): void {
  if (globalThis.dovenixHostAccounts) {
    globalThis.dovenixHostAccounts.select(hash);
    return;
  }
  sessionStorageArea.set(OPENED, "true").catch(sessionStorageArea.handleError);
  syncStorageArea.set(LAST_ACCOUNT, hash).catch(syncStorageArea.handleError);
}

/** Makes the next start ask for the account. */
export function forgetLastAccount(): void {
  syncStorageArea.set(LAST_ACCOUNT, "").catch(syncStorageArea.handleError);
}

/** Makes the next start ask for the account if this one was opened last. */
export async function forgetIfLastAccount(hash: string): Promise<void> {
  try {
    if ((await syncStorageArea.get(LAST_ACCOUNT)) === hash) await syncStorageArea.set(LAST_ACCOUNT, "");
  } catch (error) {
    syncStorageArea.handleError(error);
  }
}
