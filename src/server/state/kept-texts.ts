/**
 * What people have typed and the server hasn't got yet, on this device: it outlives the page, whatever ends that. Each text has an
 * entry of its own, since two windows that wrote the same one would overwrite each other. Those of encrypted accounts are sealed
 * with the device's own secret.
 */
import { localStorageArea } from "../../core/storage/index.ts";
import { AppState } from "./app-state.ts";
import { isSealedAccount, openFromDevice, sealForDevice } from "./sealing.ts";
import { registerUnsaved } from "./unsaved.ts";

/** What a text belongs to. */
export type KeptKind = "item" | "words" | "draft" | "edit" | "document";

/** Words whose save has no answer after this time lie on the device as well, in milliseconds. */
export const KEEP_AFTER = 500;

/** How long a page that was just left may hold its texts, in milliseconds. */
const RELEASED_AFTER = 1000;

export interface KeptText {
  key: string;
  text: string;
}

/**
 * The last write of each key, until it is done. Those of one key take their turns, since sealing takes longer for some texts than
 * for others, and the last one counts. No other key waits for them: what lies there isn't safe before it is written.
 */
const writes = new Map<string, Promise<boolean>>();

function startOf(accountHash: string): string {
  return `dovenix_kept_${accountHash}_`;
}

/** The key of a text of the open account. */
export function keptTextKey(kind: KeptKind, id: string): string {
  return `${startOf(AppState.bookmarks.hash ?? "")}${kind}_${id}`;
}

/**
 * Keeps a text of the open account, or puts it away when it is empty. The page waits until that is done. Resolves with whether it
 * could be. `isSealed`: as on an encrypted account, whether or not this is one yet.
 */
export function keepText(key: string, text: string, options: { isSealed?: boolean } = {}): Promise<boolean> {
  const written = new AbortController();
  // Now: by the time of its turn another account may be open. An encrypted one may have another key when the text is read.
  const isSealed = (options.isSealed ?? isSealedAccount()) && text !== "";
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
      // It is still in the page, and on its way.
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

/** Seals what was kept before the open account had its key. */
export async function sealKeptTexts(): Promise<void> {
  if (!isSealedAccount()) return;
  for (const key of await keysFrom(startOf(AppState.bookmarks.hash ?? ""))) {
    await writes.get(key);
    try {
      const kept = await localStorageArea.get(key);
      const { isSealed, text } = JSON.parse(kept ?? "{}");
      if (isSealed || !text) continue;
      const sealed = JSON.stringify({ text: await sealForDevice(text), isSealed: true });
      // Somebody may have gone on with it, or be done.
      if ((await localStorageArea.get(key)) === kept) await localStorageArea.set(key, sealed);
    } catch (error) {
      localStorageArea.handleError(error);
    }
  }
}

/** Nothing where none lies, or none that opens. */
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

/** The open account's texts of a kind. One that doesn't open is left where it is. */
export async function keptTexts(kind: KeptKind): Promise<KeptText[]> {
  const texts: KeptText[] = [];
  for (const key of await keysFrom(keptTextKey(kind, ""))) {
    const text = await readText(key);
    if (text !== undefined) texts.push({ key, text });
  }
  return texts;
}

/**
 * Takes an entry away. Answers whether it was there: another window may have taken care of its text. With `text`, a newer one stays:
 * the window in which it was written may still be open.
 */
export async function takeKeptText(key: string, text?: string): Promise<boolean> {
  await writes.get(key);
  if (text !== undefined && (await readText(key)) !== text) return false;
  const isThere = (await keysFrom(key)).length > 0;
  localStorageArea.remove(key).catch(localStorageArea.handleError);
  return isThere;
}

/** The last part of a key names who goes on with the text. */
function lockOf(key: string): string {
  return `dovenix_words_${key.split("_").at(-1)}`;
}

/** Until the signal, no other window takes up the texts whose keys end with this name. */
export function holdKeptTexts(name: string, until: AbortSignal): void {
  const left = new Promise<unknown>((resolve) => until.addEventListener("abort", resolve, { once: true }));
  navigator.locks.request(lockOf(name), () => left).catch(reportError);
}

/** Takes a text up, in one window at a time, unless the one in which it was typed still holds it. */
export async function whenReleased(key: string, takeUp: () => unknown): Promise<void> {
  const signal = AbortSignal.timeout(RELEASED_AFTER);
  try {
    await navigator.locks.request(lockOf(key), { signal }, takeUp);
  } catch (error) {
    if (error !== signal.reason) reportError(error);
  }
}

/** The database of an account on this device, for what mustn't go with a forced end of the program. */
export function keptDatabase(accountHash: string): string {
  return `${startOf(accountHash)}database`;
}

/** Forgets everything that was typed in an account, and its database: somebody has signed out of it. */
export async function forgetKeptTexts(accountHash: string): Promise<void> {
  indexedDB.deleteDatabase(keptDatabase(accountHash));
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
