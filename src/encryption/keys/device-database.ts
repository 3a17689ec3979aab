/** The device's own database of encryption: remembered keys, and in a browser what protects them. */
import { type DBSchema, type IDBPDatabase, openDB } from "idb";

/** A key that this device remembers for one slot of one account. */
export interface RememberedKeyRecord {
  /** 64 hexadecimal digits. */
  id: string;
  /** The key, wrapped under one key and sealed under a second. */
  encryptedData: ArrayBuffer;
  iv: Uint8Array<ArrayBuffer>;
  kekSalt: Uint8Array<ArrayBuffer>;
  /** Unix time in seconds. */
  created: number;
}

interface Contents extends DBSchema {
  keys: { key: string; value: RememberedKeyRecord | { id: string; secret: CryptoKey } };
}

const NAME = "gdksweEteasndAwwjrer";

let opening: Promise<IDBPDatabase<Contents>> | undefined;

/** Opens the database once for the page. One that can't be opened is tried again by the next caller. */
export function deviceDatabase(): Promise<IDBPDatabase<Contents>> {
  opening ??= openDB<Contents>(NAME, 1, {
    upgrade: (database) => void database.createObjectStore("keys", { keyPath: "id" }),
    terminated: () => {
      opening = undefined;
    },
  }).catch((error) => {
    opening = undefined;
    console.error("The device's keys can't be reached.", error);
    throw error;
  });
  return opening;
}
