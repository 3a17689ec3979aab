/**
 * Text that the user has typed but the server doesn't have yet, kept on this device in case the page ends. Every text
 * has its own entry, so that two windows can't overwrite each other's. On encrypted accounts, the entries are encrypted
 * with a secret of the device.
 */
import { localStorageArea } from "../../core/storage/index.ts";
import { AppState } from "./app-state.ts";
import { isSealedAccount, openFromDevice, sealForDevice } from "./sealing.ts";
import { registerUnsaved } from "./unsaved.ts";

/** What the text belongs to */
export type UnsavedTextKind = "item" | "words" | "draft" | "edit" | "document";

/**
 * How long typed text may exist only in the page, in milliseconds. Pages may be closed without asking, and then there
 * is no time left for encrypting it.
 */
export const STORE_DELAY = 100;

/** How long a closing page may still hold its texts, in milliseconds */
const LOCK_TIMEOUT = 1000;

export interface UnsavedText {
  key: string;
  text: string;
}

/**
 * The last write of each key. Writes of the same key wait for each other, because encryption may take longer for an
 * earlier text and the last one must win. Writes of different keys don't wait, so that texts are safe as soon as
 * possible.
 */
const writes = new Map<string, Promise<boolean>>();

function startOf(accountHash: string): string {
  return `dovenix_kept_${accountHash}_`;
}

/** Returns the storage key for a text of the open account. */
export function unsavedTextKey(kind: UnsavedTextKind, id: string): string {
  return `${startOf(AppState.bookmarks.hash ?? "")}${kind}_${id}`;
}

/**
 * Keeps a text of the open account, or removes the entry if the text is empty. The page waits for this before it
 * closes. Resolves with whether it worked. `isSealed` encrypts the text even if the account isn't encrypted yet. Don't
 * use it for everything: without a key ring, the device's secret is lost when the application ends.
 */
export function storeUnsavedText(key: string, text: string, options: { isSealed?: boolean } = {}): Promise<boolean> {
  const written = new AbortController();
  // Determine this now, because another account may be open later. An encrypted account may have another key when the
  // text is read, so the device's own secret is used.
  const isSealed = (options.isSealed || isSealedAccount()) && text !== "";
  const sealing = isSealed ? sealForDevice(text) : Promise.resolve(text);
  sealing.catch(() => {});
  const earlier = writes.get(key);
  const write = (async () => {
    await earlier;
    try {
      if (text) await localStorageArea.set(key, JSON.stringify({ text: await sealing, isSealed }));
      else await localStorageArea.remove(key);
      return true;
    } catch (error) {
      // The text is still in the page, and is being saved.
      localStorageArea.handleError(error);
      return false;
    }
  })();
  void write.then(() => {
    written.abort();
    if (writes.get(key) === write) writes.delete(key);
  });
  writes.set(key, write);
  registerUnsaved({ count: () => 1, save: () => write, drop() {} }, written.signal);
  return write;
}

/** Encrypts texts that were kept before the account was encrypted. */
export async function encryptUnsavedTexts(): Promise<void> {
  if (!isSealedAccount()) return;
  for (const key of await keysFrom(startOf(AppState.bookmarks.hash ?? ""))) {
    await writes.get(key);
    try {
      const kept = await localStorageArea.get(key);
      const { isSealed, text } = JSON.parse(kept ?? "{}");
      if (isSealed || !text) continue;
      const sealed = JSON.stringify({ text: await sealForDevice(text), isSealed: true });
      // The entry may have been changed or removed in the meantime.
      if ((await localStorageArea.get(key)) === kept) await localStorageArea.set(key, sealed);
    } catch (error) {
      localStorageArea.handleError(error);
    }
  }
}

/** The text of an entry; undefined if there is none or it can't be decrypted. */
async function readText(key: string): Promise<string | undefined> {
  try {
    const { isSealed, text } = JSON.parse((await localStorageArea.get(key)) ?? "{}");
    const open = isSealed ? await openFromDevice(text) : text;
    return typeof open === "string" ? open : undefined;
  } catch (error) {
    localStorageArea.handleError(error);
    return undefined;
  }
}

/** All kept texts of one kind. Entries that can't be decrypted are left alone. */
export async function readUnsavedTexts(kind: UnsavedTextKind): Promise<UnsavedText[]> {
  const texts: UnsavedText[] = [];
  for (const key of await keysFrom(unsavedTextKey(kind, ""))) {
    const text = await readText(key);
    if (text !== undefined) texts.push({ key, text });
  }
  return texts;
}

/**
 * Removes an entry. Returns whether it existed, because another window may have handled its text. With `text`, a newer
 * text stays, because the window where it was written may still be open.
 */
export async function removeUnsavedText(key: string, text?: string): Promise<boolean> {
  await writes.get(key);
  if (text !== undefined && (await readText(key)) !== text) return false;
  const existed = (await keysFrom(key)).length > 0;
  localStorageArea.remove(key).catch(localStorageArea.handleError);
  return existed;
}

/** The last part of a key identifies the page that is still using the text. */
function lockOf(key: string): string {
  return `dovenix_words_${key.split("_").at(-1)}`;
}

/** Prevents other windows from using the texts whose keys end with this name, until the signal aborts. */
export function lockUnsavedTexts(name: string, until: AbortSignal): void {
  const left = new Promise<unknown>((resolve) => until.addEventListener("abort", resolve, { once: true }));
  // Rejects if the user has blocked all storage, and when a Safari user goes back to the page.
  navigator.locks.request(lockOf(name), () => left).catch(() => {});
}

/** Calls a function for a text, in one window at a time, unless the window where it was typed still uses it. */
export async function withTextLock(key: string, handle: () => unknown): Promise<void> {
  const signal = AbortSignal.timeout(LOCK_TIMEOUT);
  try {
    await navigator.locks.request(lockOf(key), { signal }, handle);
  } catch (error) {
    if (error !== signal.reason) reportError(error);
  }
}

/** The account's database on this device, for data that must survive even if the program is killed */
export function accountDatabaseName(accountHash: string): string {
  return `${startOf(accountHash)}database`;
}

/** Deletes everything that was typed in an account, and its database. Called after signing out. */
export async function deleteUnsavedTexts(accountHash: string): Promise<void> {
  indexedDB.deleteDatabase(accountDatabaseName(accountHash));
  await Promise.all(writes.values());
  for (const key of await keysFrom(startOf(accountHash))) {
    localStorageArea.remove(key).catch(localStorageArea.handleError);
  }
}

async function keysFrom(start: string): Promise<string[]> {
  try {
    return await localStorageArea.keys(start);
  } catch (error) {
    localStorageArea.handleError(error);
    return [];
  }
}
