/**
 * Small values that pages keep on the device, as texts under string keys. Every failure is of one kind, and a write that
 * nobody waits for hands it to `handleError`.
 */
import { type ClientErrorReport, reportClientError } from "../error-reports/index.ts";
import { StorageAreaError, type StorageFailureDetails, type StorageOperation } from "../errors/index.ts";

export interface StorageArea {
  /** The stored text; null when there is none. */
  get(key: string): Promise<string | null>;
  set(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
  /** All keys that begin like this. */
  keys(start: string): Promise<string[]>;
  /** Logs and reports a failed operation: for writes whose caller goes on without them. */
  handleError(error: unknown): void;
}

export interface StorageAreaOptions {
  /** How error reports call the storage. */
  backend: StorageFailureDetails["backend"];
  /** Asked at every operation: reaching a storage can fail like using it. */
  getStorage(): Storage;
  reportError(details: ClientErrorReport): unknown;
}

/** Makes the access to one of the page's storages. */
export function createStorageArea({ backend, getStorage, reportError }: StorageAreaOptions): StorageArea {
  // A write is done when its call returns, so that it outlives a page that is just being left.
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

/** What belongs to this device. */
export const localStorageArea: StorageArea = createStorageArea({
  backend: "localStorage",
  getStorage: () => localStorage,
  reportError: reportClientError,
});

/** What could follow people to their other devices. Nothing does that yet: it lies beside the rest. */
export const syncStorageArea: StorageArea = createStorageArea({
  backend: "localStorage",
  getStorage: () => localStorage,
  reportError: reportClientError,
});

/** What ends with the window. */
export const sessionStorageArea: StorageArea = createStorageArea({
  backend: "sessionStorage",
  getStorage: () => sessionStorage,
  reportError: reportClientError,
});
