/**
 * Waits until the open account has loaded and is decrypted completely. Exports and copies include everything, and
 * resuming an import counts the items.
 */
import { isTreeDecrypting, wholeTreeDecrypted } from "../encryption/index.ts";
import { createReadGuard } from "../server/requests/index.ts";
import { account } from "../server/state/index.ts";

/** In milliseconds */
const CHECK_INTERVAL = 100;

/** At the start, the page only has the first list, and encrypted texts are decrypted step by step. */
export function isWholeAccountLoaded(): boolean {
  return account.loaded && !isTreeDecrypting();
}

/**
 * Resolves when the whole tree has loaded and is decrypted. Rejects if the account is closed or the signal is aborted.
 */
export async function waitForWholeAccount(signal?: AbortSignal): Promise<void> {
  const guard = createReadGuard();
  const requireCurrent = () => {
    signal?.throwIfAborted();
    guard.requireCurrent();
  };
  while (!account.loaded) {
    await new Promise((resolve) => setTimeout(resolve, CHECK_INTERVAL));
    requireCurrent();
  }
  await wholeTreeDecrypted();
  requireCurrent();
}
