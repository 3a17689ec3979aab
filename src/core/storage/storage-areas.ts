/**
 * Small values that pages store on the device, as texts with string keys. All failures have the same type. If a write
 * isn't awaited, pass its failure to `handleError`.
 */
import { type ClientErrorReport, reportClientError } from "../error-reports/index.ts";
import { StorageAreaError, type StorageFailureDetails, type StorageOperation } from "../errors/index.ts";

export interface StorageArea {
  /** The stored text, or null */
  get(key: string): Promise<string | null>;
  set(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
  /** All keys with this prefix */
  keys(start: string): Promise<string[]>;
  /** Logs and reports a failed operation, for callers that don't wait for their writes. */
  handleError(error: unknown): void;
}

export interface StorageAreaOptions {
  /** The storage's name in error reports */
  backend: StorageFailureDetails["backend"];
  /** Called for every operation, because even accessing a storage can throw. */
  getStorage(): Storage;
  reportError(details: ClientErrorReport): unknown;
}

/** Creates the access to one of the page's storages. */
export function createStorageArea({ backend, getStorage, reportError }: StorageAreaOptions): StorageArea {
  // Writes are synchronous, so that they succeed even if the page is being closed.
  async function operate<Result>(operation: StorageOperation, run: (storage: Storage) => Result): Promise<Result> {
    try {
      return run(getStorage());
    } catch (error) {
      throw new StorageAreaError(backend, operation, error);
    }
  }
  return {
    get: (key) => operate("get", (storage) => storage.getItem(key)),
    set: (key, value) => operate("set", (storage) => storage.setItem(key, value)),
    remove: (key) => operate("remove", (storage) => storage.removeItem(key)),
    keys: (start) => operate("get", (storage) => Object.keys(storage).filter((key) => key.startsWith(start))),
    handleError(error) {
      console.error("Storage operation failed.", error);
      reportError({ kind: "storage_error", error });
    },
  };
}

/** Data of this device */
export const localStorageArea: StorageArea = createStorageArea({
  backend: "localStorage",
  getStorage: () => localStorage,
  reportError: reportClientError,
});

/** Data that could be synchronized between the user's devices. For now, it is stored locally too. */
export const syncStorageArea: StorageArea = createStorageArea({
  backend: "localStorage",
  getStorage: () => localStorage,
  reportError: reportClientError,
});

/** Data that is deleted with the window */
export const sessionStorageArea: StorageArea = createStorageArea({
  backend: "sessionStorage",
  getStorage: () => sessionStorage,
  reportError: reportClientError,
});
