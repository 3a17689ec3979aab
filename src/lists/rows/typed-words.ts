/**
 * What stands in the fields for new items and isn't sent yet, by folder. It lies on the device from the first letter on: a field may
 * go before somebody is done, with its list, its page or the whole application, and the next one takes the words up.
 */
import { locateStackItem, ROOT_ID } from "../../../shared/bookmarks/index.ts";
import { hard_message } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import {
  account,
  holdKeptTexts,
  keepText,
  keptTextKey,
  keptTexts,
  registerUnsaved,
  takeKeptText,
  whenReleased,
} from "../../server/state/index.ts";
import { panelId, panelStrip } from "../panels/panels.ts";

interface FolderWords {
  /** The folders around this one, the innermost first. */
  way: readonly number[];
  /** The field shows the last of them. The others couldn't be saved, and wait until it is empty. */
  texts: string[];
}

type KeptWords = [folderId: number, words: FolderWords][];

let words = new Map<number, FolderWords>();
/** Names the entry that belongs to this visit alone. */
let entry = "";

/** The folder of a list and those around it, the innermost first. */
function foldersAround(folderId: number): number[] {
  const way = [folderId];
  for (let id = folderId; id > 0 && way.length < 1000; way.push(id)) {
    id = locateStackItem(account.stack, id)?.parentId ?? ROOT_ID;
  }
  return way;
}

/** Begins anew with the account that opens next. Until the visit ends, no other window takes these words up. */
export function startTypedWords(visit: AbortSignal): void {
  words = new Map();
  entry = crypto.randomUUID();
  holdKeptTexts(entry, visit);
  const count = () => [...words.values()].reduce((sum, { texts }) => sum + texts.length, 0);
  registerUnsaved({ count, kept: count, save: async () => {}, drop: () => words.clear() }, visit);
}

/** Takes up what pages that are gone have left in the open account. */
export async function takeUpWords(): Promise<void> {
  const own = entry;
  const keys = (await keptTexts("words")).map(({ key }) => key).filter((key) => !key.endsWith(own));
  await Promise.all(keys.map((key) => whenReleased(key, () => takeUp(key, own))));
}

async function takeUp(key: string, own: string): Promise<void> {
  const kept = (await keptTexts("words")).find((each) => each.key === key);
  if (!kept || entry !== own || !(await takeKeptText(key))) return;
  for (const [folderId, { texts, way }] of JSON.parse(kept.text) as KeptWords) {
    const { texts: here } = wordsOf(folderId, way);
    here.unshift(...texts);
  }
  keep();
}

function wordsOf(folderId: number, way: readonly number[] = foldersAround(folderId)): FolderWords {
  const found = words.get(folderId) ?? { way, texts: [] };
  words.set(folderId, found);
  return found;
}

function keep(): void {
  if (!entry) return;
  const kept: KeptWords = [...words].filter(([, { texts }]) => texts.length);
  void keepText(keptTextKey("words", entry), kept.length ? JSON.stringify(kept) : "");
}

/** What the field of a folder has to show. */
export function latestWords(folderId: number): string | undefined {
  return words.get(folderId)?.texts.at(-1);
}

/** Puts a text in the place of another one, which the field has shown; an empty one stands for none. */
export function exchangeWords(folderId: number, old: string, text: string): void {
  const { texts } = wordsOf(folderId);
  const place = old ? texts.lastIndexOf(old) : -1;
  if (place >= 0) texts.splice(place, 1);
  if (text.trim()) texts.push(text);
  keep();
}

/**
 * Moves the words of folders that are gone to the nearest list that is left, and says so. Answers that folder, if there was
 * anything to move.
 */
export function rescueWords(): number | undefined {
  let next: number | undefined;
  for (const [folderId, { texts, way }] of [...words]) {
    if (!texts.length || isThere(folderId)) continue;
    next = way.find(isThere) ?? rootId();
    words.delete(folderId);
    wordsOf(next).texts.push(...texts);
  }
  if (next === undefined) return undefined;
  keep();
  const text = "[[This folder was deleted. What you typed is now below the list that it was in. =lstres]]";
  hard_message(lang(text), { priority: "P0", category: "bookmark-save" });
  return next;
}

/** The folder of the first panel, which has no record. */
function rootId(): number {
  const [root] = panelStrip().panels;
  return root ? panelId(root) : ROOT_ID;
}

/** Whether a folder can still be typed in. */
export function isThere(folderId: number): boolean {
  return folderId === rootId() || locateStackItem(account.stack, folderId) !== null;
}
