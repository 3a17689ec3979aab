/** Binds what the player sends to the account and the screen in which it plays. */
import { createReadGuard } from "../../../server/requests/index.ts";
import { account, isPublicPage } from "../../../server/state/index.ts";

export interface AccountGuard {
  readonly hash: string;
  /** Where the account's requests go */
  readonly url: string;
  /** Whether the account and the screen are still open; to be asked after every wait. */
  isCurrent(): boolean;
  /** Settles when everything that was sent under this guard is answered. Never rejects. */
  pending: Promise<unknown>;
  /** Stored playback was resumed in this screen. */
  started: boolean;
}

let latest: AccountGuard | null = null;

/** The guard of the open account, the same until it is left. Null without one, and in public collections, which keep no playback. */
export function currentAccountGuard(): AccountGuard | null {
  if (latest?.isCurrent()) return latest;
  latest = null;
  if (!account.hash || isPublicPage()) return null;
  const guard = createReadGuard();
  const { hash, url } = guard;
  latest = { hash, url, isCurrent: () => guard.isCurrent(), pending: Promise.resolve(), started: false };
  return latest;
}
