/** The database for encryption on this device: stored keys and, in a browser, the secret that protects them */
import { type DBSchema, type IDBPDatabase, openDB } from "idb";

/** The stored key for one slot of an account */
export interface RememberedKeyRecord {
  /** 64 hexadecimal digits */
  id: string;
  /** The key, wrapped with one key and encrypted with a second one */
  encryptedData: ArrayBuffer;
  iv: Uint8Array<ArrayBuffer>;
  kekSalt: Uint8Array<ArrayBuffer>;
  /** Unix time in seconds */
  created: number;
}

interface Contents extends DBSchema {
  keys: { key: string; value: RememberedKeyRecord | { id: string; secret: CryptoKey } };
}

const NAME = "gdksweEteasndAwwjrer";

let opening: Promise<IDBPDatabase<Contents>> | undefined;

/** Opens the database once per page. After a failure, the next call tries again. */
export function deviceDatabase(): Promise<IDBPDatabase<Contents>> {
  opening ??= openDB<Contents>(NAME, 1, {
    upgrade: (database) => void database.createObjectStore("keys", { keyPath: "id" }),
    terminated: () => {
      opening = undefined;
    },
  }).catch((error) => {
    opening = undefined;
    console.error("The keys on this device can't be accessed.", error);
    throw error;
  });
  return opening;
}
