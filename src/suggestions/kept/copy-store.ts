/**
 * Stores the index of an encrypted account on this device, encrypted with the account's key. A copy is only valid for
 * one state of the account. Only one window writes at a time, and unfinished copies are removed.
 */
import { type DBSchema, type IDBPDatabase, openDB } from "idb";

declare const __APP_VERSION__: string;

/** The parts of the copy, and the state of the account for which it is valid */
interface CacheManifest {
  id: string;
  schemaVersion: number;
  /** The release that has written it, because another one may extract words differently */
  release: string;
  checkpoint: string;
  /** The position of the log when its parts were encrypted. Later events may not have affected the index. */
  sealedAt: string;
  cacheGeneration: string;
  chunkCount: number;
}

interface CacheChunkRecord {
  id: string;
  iv: Uint8Array<ArrayBuffer>;
  encryptedData: ArrayBuffer;
}

interface Contents extends DBSchema {
  "encrypted-index": { key: string; value: CacheManifest | CacheChunkRecord };
}

const DATABASE = "dovenix-folder-suggestions";
const STORE = "encrypted-index";
const SCHEMA_VERSION = 2;
const RANDOM_BYTES = 12;

const encoder = new TextEncoder();

/** Shared, because a page may open accounts again and again */
let opening: Promise<IDBPDatabase<Contents>> | undefined;

function hex(bytes: Uint8Array): string {
  return [...bytes].map((byte) => byte.toString(16).padStart(2, "0")).join("");
}

function assertUsable(key: CryptoKey): void {
  const isValid = key.type === "secret" && key.extractable === false && key.algorithm.name === "AES-GCM";
  if (isValid && key.usages.includes("encrypt") && key.usages.includes("decrypt")) return;
  throw new Error("This key can't protect the stored folder index.");
}

export class FolderRecommendationCache {
  readonly #accountId: string;
  readonly #key: CryptoKey | undefined;

  /** Without a key, the copy can only be deleted. */
  constructor(accountId: string, key?: CryptoKey) {
    if (!accountId) throw new Error("An account ID is required for the folder recommendation cache.");
    if (key) assertUsable(key);
    this.#accountId = accountId;
    this.#key = key;
  }

  /** Rejects if the device can't store anything. */
  async open(): Promise<void> {
    await this.#open();
  }

  /**
   * Writes a copy. Stops if `isWanted` returns false or another window is already writing one. Resolves with whether
   * there is a copy of this state now.
   */
  async write(checkpoint: string, parts: Iterable<Uint8Array<ArrayBuffer>>, isWanted: () => boolean): Promise<boolean> {
    const base = await this.#baseId();
    return navigator.locks.request(base, { ifAvailable: true }, async (lock) => {
      if (!lock) return false;
      const existing = await this.#manifest(base);
      if (existing?.checkpoint === checkpoint && existing.release === __APP_VERSION__) return true;
      const cacheGeneration = hex(crypto.getRandomValues(new Uint8Array(RANDOM_BYTES)));
      await this.#sweep(base, existing);
      let written: CacheManifest | undefined;
      try {
        let chunkCount = 0;
        for (const part of parts) {
          await this.#seal(chunkId(base, cacheGeneration, chunkCount), part, [base, checkpoint, cacheGeneration]);
          chunkCount++;
          if (!isWanted()) return false;
        }
        written = {
          id: manifestId(base),
          schemaVersion: SCHEMA_VERSION,
          release: __APP_VERSION__,
          checkpoint,
          sealedAt: checkpoint,
          cacheGeneration,
          chunkCount,
        };
        await (await this.#open()).put(STORE, written);
        return true;
      } finally {
        await this.#sweep(base, written ?? existing);
      }
    });
  }

  /** Marks the copy of one state as valid for a later one. Resolves with false if there is no such copy. */
  async confirm(from: string, checkpoint: string): Promise<boolean> {
    const base = await this.#baseId();
    return navigator.locks.request(base, { ifAvailable: true }, async (lock) => {
      const manifest = lock && (await this.#manifest(base));
      if (manifest?.checkpoint !== from) return manifest?.checkpoint === checkpoint;
      await (await this.#open()).put(STORE, { ...manifest, checkpoint });
      return true;
    });
  }

  /**
   * Passes the parts of this state's copy to `take`. Resolves with false if there is none. A copy that can't be
   * decrypted is deleted.
   */
  async restore(checkpoint: string, take: (part: Uint8Array<ArrayBuffer>) => void | Promise<void>): Promise<boolean> {
    const base = await this.#baseId();
    return navigator.locks.request(base, async () => {
      const manifest = await this.#manifest(base);
      if (!manifest) return false;
      try {
        const { cacheGeneration, chunkCount, release, schemaVersion, sealedAt } = manifest;
        const isGood = schemaVersion === SCHEMA_VERSION && release === __APP_VERSION__ && chunkCount > 0;
        if (!isGood || manifest.checkpoint !== checkpoint) {
          await this.#sweep(base);
          return false;
        }
        for (let index = 0; index < chunkCount; index++) {
          await take(await this.#unseal(chunkId(base, cacheGeneration, index), [base, sealedAt, cacheGeneration]));
        }
        return true;
      } catch (cause) {
        await this.#sweep(base);
        throw new Error("The encrypted folder recommendation cache could not be restored.", { cause });
      }
    });
  }

  /** Deletes the account's copy when no window is writing it any more. */
  async clear(): Promise<void> {
    const base = await this.#baseId();
    await navigator.locks.request(base, () => this.#sweep(base));
  }

  async #baseId(): Promise<string> {
    const digest = await crypto.subtle.digest("SHA-256", encoder.encode(this.#accountId));
    return `folder-recommendation-index:${hex(new Uint8Array(digest))}`;
  }

  #open(): Promise<IDBPDatabase<Contents>> {
    opening ??= openDB<Contents>(DATABASE, 1, {
      upgrade: (database) => void database.createObjectStore(STORE, { keyPath: "id" }),
      terminated: () => {
        opening = undefined;
      },
    }).catch((error: unknown) => {
      opening = undefined;
      throw error;
    });
    return opening;
  }

  async #manifest(base: string): Promise<CacheManifest | undefined> {
    return (await (await this.#open()).get(STORE, manifestId(base))) as CacheManifest | undefined;
  }

  /** Deletes everything that this manifest doesn't contain; without one, everything. */
  async #sweep(base: string, manifest?: CacheManifest): Promise<void> {
    const database = await this.#open();
    const transaction = database.transaction(STORE, "readwrite");
    const ids = await transaction.store.getAllKeys(IDBKeyRange.bound(`${base}:`, `${base};`));
    const start = manifest && chunkId(base, manifest.cacheGeneration, "");
    const old = ids.filter((id) => !start || (id !== manifest.id && !id.startsWith(start)));
    await Promise.all([...old.map((id) => transaction.store.delete(id)), transaction.done]);
  }

  async #seal(id: string, part: Uint8Array<ArrayBuffer>, context: readonly string[]): Promise<void> {
    const iv = crypto.getRandomValues(new Uint8Array(RANDOM_BYTES));
    const encryptedData = await crypto.subtle.encrypt(algorithm(id, iv, context), this.#usableKey(), part);
    await (await this.#open()).put(STORE, { id, iv, encryptedData });
  }

  async #unseal(id: string, context: readonly string[]): Promise<Uint8Array<ArrayBuffer>> {
    const record = (await (await this.#open()).get(STORE, id)) as CacheChunkRecord | undefined;
    if (!record?.iv || !record.encryptedData) throw new Error("Folder recommendation cache chunk is missing.");
    const { encryptedData, iv } = record;
    return new Uint8Array(await crypto.subtle.decrypt(algorithm(id, iv, context), this.#usableKey(), encryptedData));
  }

  #usableKey(): CryptoKey {
    if (!this.#key) throw new Error("There is no key for the stored folder index.");
    return this.#key;
  }
}

const manifestId = (base: string) => `${base}:manifest`;
const chunkId = (base: string, generation: string, index: number | "") =>
  `${base}:generation:${generation}:chunk:${index}`;

/** Authenticates the context, so that a part can only be decrypted for the same account, state, copy and position. */
function algorithm(id: string, iv: Uint8Array<ArrayBuffer>, context: readonly string[]): AesGcmParams {
  return {
    name: "AES-GCM",
    iv,
    additionalData: encoder.encode([...context, SCHEMA_VERSION, __APP_VERSION__, id].join("|")),
  };
}
