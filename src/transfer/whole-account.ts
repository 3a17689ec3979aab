/** Waits until all that the open account holds can be read: exports and copies take it along, and an import that goes on counts it. */
import { isTreeOpening, wholeTreeOpen } from "../encryption/index.ts";
import { createReadGuard } from "../server/requests/index.ts";
import { account } from "../server/state/index.ts";

/** In milliseconds. */
const LOOKS_AGAIN_AFTER = 100;

/** After its start the page has only the first list, and sealed texts open one after the other. */
export function isAccountWhole(): boolean {
  return account.loaded && !isTreeOpening();
}

/** Resolves when the whole tree is there and open. Rejects when the account is left, or when the signal says that nobody waits any more. */
export async function wholeAccount(signal?: AbortSignal): Promise<void> {
  const guard = createReadGuard();
  const requireCurrent = () => {
    signal?.throwIfAborted();
    guard.requireCurrent();
  };
  while (!account.loaded) {
    await new Promise((resolve) => setTimeout(resolve, LOOKS_AGAIN_AFTER));
    requireCurrent();
  }
  await wholeTreeOpen();
  requireCurrent();
}
