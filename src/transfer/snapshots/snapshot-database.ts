/**
 * The database of this device with the HTML of saved pages, each under its key. The extension writes it, the store
 * reads it.
 */

const NAME = "dovenix-snapshots";
const STORE = "snapshots";

export class SnapshotDatabase {
  #opening: Promise<IDBDatabase> | undefined;

  async get(key: string): Promise<unknown> {
    return this.#run("readonly", (store) => store.get(key));
  }

  /** Stores a value, replacing the previous one of this key. */
  async set(key: string, value: string): Promise<void> {
    await this.#run("readwrite", (store) => store.put(value, key));
  }

  async delete(key: string): Promise<void> {
    await this.#run("readwrite", (store) => store.delete(key));
  }

  /** All keys, or those with this prefix */
  async getKeys(prefix?: string): Promise<IDBValidKey[]> {
    const keys = await this.#run("readonly", (store) => store.getAllKeys());
    return prefix ? keys.filter((key) => typeof key === "string" && key.startsWith(prefix)) : keys;
  }

  async #run<Result>(
    mode: IDBTransactionMode,
    operate: (store: IDBObjectStore) => IDBRequest<Result>,
  ): Promise<Result> {
    this.#opening ??= open();
    const transaction = (await this.#opening).transaction(STORE, mode);
    const request = operate(transaction.objectStore(STORE));
    return new Promise((resolve, reject) => {
      // Only then has the value been written to disk, for which there may not be enough space.
      transaction.oncomplete = () => resolve(request.result);
      transaction.onabort = () => reject(request.error ?? transaction.error);
    });
  }
}

function open(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    if (!globalThis.indexedDB) throw new Error("The object database is unavailable for offline snapshots.");
    const request = indexedDB.open(NAME, 1);
    request.onupgradeneeded = () => {
      if (!request.result.objectStoreNames.contains(STORE)) request.result.createObjectStore(STORE);
    };
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}
