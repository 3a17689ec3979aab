/**
 * Short secrets of the pages, such as the session token. They lie encrypted in a file of the user-data folder; where
 * the platform has no protected storage they are kept in memory only, and are gone after a restart.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { app, safeStorage } from "electron";
import { replaceFile } from "../core/index.ts";

interface ProtectedStore {
  encrypted: boolean;
  /** Base64 of the encrypted values, or the plain ones where they stay in memory */
  values: Map<string, string>;
}

let store: ProtectedStore | undefined;

function storeFile(): string {
  return join(app.getPath("userData"), "protected-values.json");
}

function hasProtectedStorage(): boolean {
  // That backend of Linux encrypts with a password that everybody knows. Other systems don't have the question.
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

/** The value of that name; null when there is none, or when the key that it was encrypted with is gone. */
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
