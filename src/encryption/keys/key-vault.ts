/**
 * The keys of accounts: those in use are in memory, as objects that can't be exported; copies are stored on the device
 * if the user wants that. `Vault` is the only store of the page.
 */
import { AppState } from "../../server/state/index.ts";
import { deviceDatabase, type RememberedKeyRecord } from "./device-database.ts";
import { deviceKey } from "./device-secret.ts";
import {
  asNonExtractable,
  bytesToHex,
  randomBytes,
  sha256Hex,
  unwrapCryptoKey,
  wrapCryptoKey,
} from "./end-to-end-crypto.ts";

/** `key`: the account's current key. `key_old`: the previous one, while some items still need it. */
export type KeySlot = "key" | "key_old";

export const KEY_SLOTS: readonly KeySlot[] = ["key", "key_old"];

export interface RememberedKey {
  /** Extractable, so that it can be stored again for another slot */
  key: CryptoKey;
  /** Unix time in seconds */
  created: number;
}

const SALT_BYTES = 12;

export class KeyVault {
  readonly #keys = new Map<string, CryptoKey>();
  readonly #revisions = new Map<string, number>();

  /** Sets the key of a slot. */
  async set(name: KeySlot, key: CryptoKey): Promise<void> {
    const slot = this.#slot(name);
    const kept = await asNonExtractable(key);
    this.#keys.set(slot, kept);
    this.#revisions.set(slot, this.#revisionOf(slot) + 1);
  }

  /** The slot's key, or null */
  async get(name: KeySlot, account?: string): Promise<CryptoKey | null> {
    return this.#keys.get(this.#slot(name, account)) ?? null;
  }

  /** Increases with every change of the slot. Compare it before and after a long encryption. */
  async getRevision(name: KeySlot, account?: string): Promise<number> {
    return this.#revisionOf(this.#slot(name, account));
  }

  async unset(name: KeySlot, account?: string): Promise<void> {
    const slot = this.#slot(name, account);
    this.#keys.delete(slot);
    this.#revisions.set(slot, this.#revisionOf(slot) + 1);
  }

  /** Stores a key on the device. It must be extractable. By default, `created` is now. */
  async insert(name: KeySlot, key: CryptoKey, created = Math.floor(Date.now() / 1000)): Promise<void> {
    if (!key.extractable) {
      console.error("=s9ddwe", name, key.algorithm);
      throw new Error("Only a key that can be exported can be stored.");
    }
    const account = accountHash();
    const kekSalt = randomBytes(SALT_BYTES);
    const [wrappingKey, recordKey] = await recordKeys(account, kekSalt);
    const iv = randomBytes(SALT_BYTES);
    const wrapped = await wrapCryptoKey(key, wrappingKey);
    const encryptedData = await crypto.subtle.encrypt({ name: "AES-GCM", iv }, recordKey, wrapped);
    const database = await deviceDatabase();
    await database.put("keys", { id: await this.key(name, account), encryptedData, iv, kekSalt, created });
  }

  /** The stored key of a slot; null if there is none or it can't be decrypted on this device */
  async select(name: KeySlot, account = accountHash()): Promise<RememberedKey | null> {
    const database = await deviceDatabase();
    const record = (await database.get("keys", await this.key(name, account))) as RememberedKeyRecord | undefined;
    if (!record) return null;
    const { created, encryptedData, iv, kekSalt } = record;
    try {
      const [wrappingKey, recordKey] = await recordKeys(account, kekSalt);
      const wrapped = await crypto.subtle.decrypt({ name: "AES-GCM", iv }, recordKey, encryptedData);
      return { key: await unwrapCryptoKey(new Uint8Array(wrapped), wrappingKey, true), created };
    } catch (error) {
      console.error("A stored key can't be decrypted on this device.", error);
      return null;
    }
  }

  /** Deletes the stored key of a slot. */
  async delete(name: KeySlot, account?: string): Promise<void> {
    const id = await this.key(name, account);
    await (await deviceDatabase()).delete("keys", id);
  }

  /** Deletes all keys of an account, in memory and on the device. Rejects only after everything was tried. */
  async clearAccount(account: string): Promise<void> {
    if (!account) throw new Error("There is no account whose keys could be deleted.");
    for (const name of KEY_SLOTS) await this.unset(name, account);
    const results = await Promise.allSettled(KEY_SLOTS.map((name) => this.delete(name, account)));
    const failures = results.flatMap((result) => (result.status === "rejected" ? [result.reason] : []));
    if (failures.length) throw new AggregateError(failures, "Could not clear remembered account keys.");
  }

  /** The id of a stored key */
  async key(name: KeySlot, account = accountHash()): Promise<string> {
    return sha256Hex(account + name);
  }

  #slot(name: KeySlot, account = accountHash()): string {
    return `${account} ${name}`;
  }

  #revisionOf(slot: string): number {
    return this.#revisions.get(slot) ?? 0;
  }
}

function accountHash(): string {
  const { hash } = AppState.bookmarks;
  if (!hash) throw new Error("Hash not found. =vnkd43");
  return hash;
}

/** The keys that protect a stored key: one wraps it, the other encrypts the result. */
function recordKeys(account: string, salt: Uint8Array): Promise<[CryptoKey, CryptoKey]> {
  const purpose = `${account} ${bytesToHex(salt)}`;
  return Promise.all([deviceKey(`wrap a key of ${purpose}`, "AES-KW"), deviceKey(`seal a key of ${purpose}`)]);
}

/** The only key store of the page */
export const Vault = new KeyVault();
