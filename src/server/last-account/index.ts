/**
 * The account that was last opened on this device, which the next start opens again. The accounts page reads it; every
 * screen that opens or closes an account writes it.
 */
import { sessionStorageArea, syncStorageArea } from "../../core/storage/index.ts";

declare global {
  /**
   * Set by a native host that manages the accounts itself. The desktop application doesn't: it leaves that to the page.
   */
  var dovenixHostAccounts: { opensLastAccount(): Promise<boolean>; select(accountHash: string): unknown } | undefined;
}

const LAST_ACCOUNT = "last_access_hash";
/** Only stored for the session of the window: when the user returns to the accounts page, it should be shown. */
const OPENED = "dovenix_account_opened";

/**
 * Whether a value from an answer, an address or the storage is an account's hash. Check this before using it in a path.
 */
export function isAccountHash(value: unknown): value is string {
  return typeof value === "string" && /^[0-9a-z]{30}$/.test(value);
}

/**
 * Returns the account to open without asking, or "" if there is none or if an account has already been opened since the
 * start. The address may ask for another account than the last one.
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

/** Remembers the account that is being opened. */
export function rememberAccount(hash: string): void {
  if (globalThis.dovenixHostAccounts) {
    globalThis.dovenixHostAccounts.select(hash);
    return;
  }
  sessionStorageArea.set(OPENED, "true").catch(sessionStorageArea.handleError);
  syncStorageArea.set(LAST_ACCOUNT, hash).catch(syncStorageArea.handleError);
}

/** Makes the next start ask for the account */
export function forgetLastAccount(): void {
  syncStorageArea.set(LAST_ACCOUNT, "").catch(syncStorageArea.handleError);
}

/** Makes the next start ask for the account if this one was opened last */
export async function forgetIfLastAccount(hash: string): Promise<void> {
  try {
    if ((await syncStorageArea.get(LAST_ACCOUNT)) === hash) await syncStorageArea.set(LAST_ACCOUNT, "");
  } catch (error) {
    syncStorageArea.handleError(error);
  }
}
