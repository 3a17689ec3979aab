/**
 * The state of the account when a web page was requested: which account, and which key. The result must not be stored
 * in a different state, so check this after every `await`.
 */
import { account, canUsePrivateProxy } from "../../server/state/index.ts";
import { Vault } from "../keys/key-vault.ts";

export interface AccountSnapshot {
  readonly hash: string;
  readonly keyCheck: string;
  readonly generation: number;
  readonly endpoint: string;
  /** For an encrypted account: its key, and the revision of the key */
  readonly key?: CryptoKey;
  readonly revision?: number;
}

/** The current state of the open account; undefined while an encrypted one is locked */
export async function takeSnapshot(): Promise<AccountSnapshot | undefined> {
  const { ete_index: generation = 0, hash, key_check: keyCheck = "" } = account;
  const snapshot = { hash, keyCheck, generation, endpoint: account.url() };
  if (!keyCheck) return snapshot;
  // Read the revision first, so that a change of the key in between is noticed.
  const revision = await Vault.getRevision("key", hash);
  const key = await Vault.get("key", hash);
  return key ? { ...snapshot, key, revision } : undefined;
}

/** Whether the account is still in that state, and may have web pages read */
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
