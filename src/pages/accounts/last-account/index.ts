/**
 * Which account was opened last on this device, so that the next start opens it by itself. The accounts page reads it;
 * every screen that opens an account or leaves it writes it.
 */

const LAST_ACCOUNT = "last_access_hash";
/** Kept for the window's session alone: whoever comes back to the accounts page wants to see it. */
const OPENED = "dovenix_account_opened";

/** Whether a text from an answer, an address or the storage names an account. Nothing else becomes a path. */
export function isAccountHash(value: unknown): value is string {
  return typeof value === "string" && /^[0-9a-z]{30}$/.test(value);
}

/** The account to open without asking, or "" when there is none or one has been opened since the start. */
export function accountToReopen(): string {
  const hash = access(() => (sessionStorage.getItem(OPENED) ? "" : localStorage.getItem(LAST_ACCOUNT)));
  return isAccountHash(hash) ? hash : "";
}

/** Remembers an account that opens. */
export function rememberAccount(hash: string): void {
  access(() => sessionStorage.setItem(OPENED, "true"));
  access(() => localStorage.setItem(LAST_ACCOUNT, hash));
}

/** Makes the next start ask for the account. */
export function forgetLastAccount(): void {
  access(() => localStorage.setItem(LAST_ACCOUNT, ""));
}

/** A storage that is full or closed keeps nobody from their account. */
function access<Result>(operation: () => Result): Result | undefined {
  try {
    return operation();
  } catch (error) {
    console.warn("The last account could not be read or kept.", error);
    return undefined;
  }
}
