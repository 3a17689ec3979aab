/**
 * The account as it was when a page was asked for: who, with which key. What was read for one state of it is never written in
 * another, so whoever waits asks here before going on.
 */
import { account, canUsePrivateProxy } from "../../server/state/index.ts";
import { Vault } from "../keys/key-vault.ts";

export interface AccountSnapshot {
  readonly hash: string;
  readonly keyCheck: string;
  readonly generation: number;
  readonly endpoint: string;
  /** Of an encrypted account: its key, and how often that had changed by then. */
  readonly key?: CryptoKey;
  readonly revision?: number;
}

/** The open account as it is now; nothing while an encrypted one is locked. */
export async function takeSnapshot(): Promise<AccountSnapshot | undefined> {
  const { ete_index: generation = 0, hash, key_check: keyCheck = "" } = account;
  const snapshot = { hash, keyCheck, generation, endpoint: account.url() };
  if (!keyCheck) return snapshot;
  // Read first: a key that changes in between is noticed then.
  const revision = await Vault.getRevision("key", hash);
  const key = await Vault.get("key", hash);
  return key ? { ...snapshot, key, revision } : undefined;
}

/** Whether the account is still like that, and may have pages read. */
export async function isCurrent({
  endpoint,
  generation,
  hash,
  key,
  keyCheck,
  revision,
}: AccountSnapshot): Promise<boolean> {
  const hasSameKey = !key || (await Vault.getRevision("key", hash)) === revision;
  return (
    hasSameKey &&
    account.hash === hash &&
    account.url() === endpoint &&
    (account.key_check ?? "") === keyCheck &&
    (account.ete_index ?? 0) === generation &&
    canUsePrivateProxy()
  );
}
