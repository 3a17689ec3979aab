/**
 * Short secrets for the pages, such as the session token. They are stored encrypted in a file of the user-data folder.
 * If the system has no protected storage, they are only kept in memory until the application quits.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { app, safeStorage } from "electron";
import { replaceFile } from "../core/index.ts";

interface ProtectedStore {
  encrypted: boolean;
  /** The encrypted values in Base64, or the plain ones if they are only kept in memory */
  values: Map<string, string>;
}

let store: ProtectedStore | undefined;

function storeFile(): string {
  return join(app.getPath("userData"), "protected-values.json");
}

function hasProtectedStorage(): boolean {
  // On Linux, this backend encrypts with a fixed password. Other systems don't have this function.
  return safeStorage.isEncryptionAvailable() && safeStorage.getSelectedStorageBackend?.() !== "basic_text";
}

function openStore(): ProtectedStore {
  if (store) return store;
  store = { encrypted: hasProtectedStorage(), values: new Map() };
  if (!store.encrypted) return store;
  try {
    const stored: unknown = JSON.parse(readFileSync(storeFile(), "utf8"));
    for (const [name, value] of Object.entries(stored ?? {})) {
      if (typeof value === "string") store.values.set(name, value);
    }
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "ENOENT") console.warn("Could not read the protected values.", error);
  }
  return store;
}

function writeStore({ encrypted, values }: ProtectedStore): void {
  if (encrypted) replaceFile(storeFile(), JSON.stringify(Object.fromEntries(values)));
}

/** Returns a value; null if there is none, or if its key no longer exists. */
export function getProtectedValue(name: string): string | null {
  const { encrypted, values } = openStore();
  const value = values.get(name);
  if (value === undefined || !encrypted) return value ?? null;
  try {
    return safeStorage.decryptString(Buffer.from(value, "base64"));
  } catch (error) {
    console.warn("Could not decrypt a protected value.", error);
    return null;
  }
}

export function setProtectedValue(name: string, value: string): void {
  const opened = openStore();
  opened.values.set(name, opened.encrypted ? safeStorage.encryptString(value).toString("base64") : value);
  writeStore(opened);
}

export function removeProtectedValue(name: string): void {
  const opened = openStore();
  if (opened.values.delete(name)) writeStore(opened);
}
