/** Ties requests of the player to the account and the screen in which it plays. */
import { createReadGuard } from "../../../server/requests/index.ts";
import { account, isPublicPage } from "../../../server/state/index.ts";

export interface AccountGuard {
  readonly hash: string;
  /** The address for requests of the account */
  readonly url: string;
  /** Whether the account and the screen are still open. Check after each await. */
  isCurrent(): boolean;
  /** Resolves when everything sent under this guard has been answered. Never rejects. */
  pending: Promise<unknown>;
  /** Whether stored playback was resumed in this screen */
  started: boolean;
}

let latest: AccountGuard | null = null;

/**
 * The guard of the open account, which stays the same until the account is closed. Null without an account, and in
 * public collections, which don't store playback.
 */
export function currentAccountGuard(): AccountGuard | null {
  if (latest?.isCurrent()) return latest;
  latest = null;
  if (!account.hash || isPublicPage()) return null;
  const guard = createReadGuard();
  const { hash, url } = guard;
  latest = { hash, url, isCurrent: () => guard.isCurrent(), pending: Promise.resolve(), started: false };
  return latest;
}
