/**
 * The text in the fields for new items that hasn't been sent yet, by folder. It is kept on the device from the first
 * letter on, because the field may disappear with its list, its page or the whole application. The next field shows the
 * text again.
 */
import { locateStackItem, ROOT_ID } from "../../../shared/bookmarks/index.ts";
import { hard_message } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import {
  account,
  lockUnsavedTexts,
  readUnsavedTexts,
  registerUnsaved,
  removeUnsavedText,
  storeUnsavedText,
  unsavedTextKey,
  withTextLock,
} from "../../server/state/index.ts";
import { panelId, panelStrip } from "../panels/panels.ts";

interface FolderTexts {
  /** The folder and those that contain it, innermost first */
  way: readonly number[];
  /** The field shows the last text. The others couldn't be saved, and wait until the field is empty. */
  texts: string[];
}

type StoredFolderTexts = [folderId: number, words: FolderTexts][];

let words = new Map<number, FolderTexts>();
/** The key under which only this visit stores its texts */
let entry = "";

/** Returns a folder and those that contain it, innermost first. */
function foldersAround(folderId: number): number[] {
  const way = [folderId];
  for (let id = folderId; id > 0 && way.length < 1000; way.push(id)) {
    id = locateStackItem(account.stack, id)?.parentId ?? ROOT_ID;
  }
  return way;
}

/** Starts with the account that is opened next. Until the visit ends, no other window uses these texts. */
export function startTypedTexts(visit: AbortSignal): void {
  words = new Map();
  entry = crypto.randomUUID();
  lockUnsavedTexts(entry, visit);
  const count = () => [...words.values()].reduce((sum, { texts }) => sum + texts.length, 0);
  registerUnsaved({ count, kept: count, isDraft: true, save: async () => {}, drop: () => words.clear() }, visit);
}

/** Reads what earlier pages have left in the open account. */
export async function restoreTypedTexts(): Promise<void> {
  const own = entry;
  const keys = (await readUnsavedTexts("words")).map(({ key }) => key).filter((key) => !key.endsWith(own));
  await Promise.all(keys.map((key) => withTextLock(key, () => restoreText(key, own))));
}

async function restoreText(key: string, own: string): Promise<void> {
  const kept = (await readUnsavedTexts("words")).find((each) => each.key === key);
  if (!kept || entry !== own || !(await removeUnsavedText(key))) return;
  for (const [folderId, { texts, way }] of JSON.parse(kept.text) as StoredFolderTexts) {
    const { texts: here } = wordsOf(folderId, way);
    here.unshift(...texts);
  }
  keep();
}

function wordsOf(folderId: number, way: readonly number[] = foldersAround(folderId)): FolderTexts {
  const found = words.get(folderId) ?? { way, texts: [] };
  words.set(folderId, found);
  return found;
}

function keep(): void {
  if (!entry) return;
  const kept: StoredFolderTexts = [...words].filter(([, { texts }]) => texts.length);
  void storeUnsavedText(unsavedTextKey("words", entry), kept.length ? JSON.stringify(kept) : "");
}

/** The text that the field of a folder should show */
export function latestTypedText(folderId: number): string | undefined {
  return words.get(folderId)?.texts.at(-1);
}

/** Replaces a text that the field has shown; "" means none. */
export function replaceTypedText(folderId: number, old: string, text: string): void {
  const { texts } = wordsOf(folderId);
  const place = old ? texts.lastIndexOf(old) : -1;
  if (place >= 0) texts.splice(place, 1);
  if (text.trim()) texts.push(text);
  keep();
}

/**
 * Moves the unsaved text of folders that no longer exist to the nearest remaining list, and shows a message. Returns
 * that folder, or undefined if there was nothing to move.
 */
export function moveOrphanedTexts(): number | undefined {
  let next: number | undefined;
  for (const [folderId, { texts, way }] of [...words]) {
    if (!texts.length || folderExists(folderId)) continue;
    next = way.find(folderExists) ?? rootId();
    words.delete(folderId);
    wordsOf(next).texts.push(...texts);
  }
  if (next === undefined) return undefined;
  keep();
  const text = "[[This folder was deleted. What you typed is now below the list it was in. =lstres]]";
  hard_message(lang(text), { priority: "P0", category: "bookmark-save" });
  return next;
}

/** Returns the folder of the first panel, which has no record. */
function rootId(): number {
  const [root] = panelStrip().panels;
  return root ? panelId(root) : ROOT_ID;
}

/** Whether a folder still exists, so that new items can be typed there */
export function folderExists(folderId: number): boolean {
  return folderId === rootId() || locateStackItem(account.stack, folderId) !== null;
}
