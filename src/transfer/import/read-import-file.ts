/** Reads a file that somebody has chosen to import, whatever program it comes from. */
import { readBookmarkFile } from "../bookmark-file/index.ts";
import { CsvBookmarkImporter, isArchive, readArchive } from "../csv/index.ts";
import type { ReadBookmarks } from "../read-bookmarks.ts";
import { itemsOfEntries } from "./items-of-entries.ts";

type NextTurn = () => Promise<void> | undefined;

/** In bytes. A hundred thousand bookmarks with their icons take half of it. */
const MOST_BYTES = 256 * 1024 * 1024;
/** In bytes: takes a few milliseconds. */
const SLICE = 128 * 1024;

/** The bytes with which a text can say how it is written. */
const MARKS = [
  ["utf-8", [0xef, 0xbb, 0xbf]],
  ["utf-16le", [0xff, 0xfe]],
  ["utf-16be", [0xfe, 0xff]],
] as const;

/** How a text that isn't UTF-8 is written. Bookmark files name it, but some say UTF-8 all the same: an old editor has saved them. */
function olderEncoding(bytes: Uint8Array): string {
  const head = new TextDecoder("windows-1252").decode(bytes.subarray(0, 1000));
  const [, name = ""] = /charset=["']?([\w:.-]+)/i.exec(head) ?? [];
  try {
    const { encoding } = new TextDecoder(name);
    if (!encoding.startsWith("utf-")) return encoding;
  } catch {
    // It names none, or one that nobody knows.
  }
  return "windows-1252";
}

/** Whether most letters beyond ASCII have come out: some programs cut titles by bytes, within a letter. */
function isMostlyWhole(parts: readonly string[]): boolean {
  const count = (letters: RegExp) => parts.reduce((sum, part) => sum + (part.match(letters)?.length ?? 0), 0);
  return count(/[\u0080-\uFFFC]/g) > count(/\uFFFD/g);
}

/** The text in parts. Old programs and spreadsheets write other encodings than today's, and rarely say so. */
async function decode(bytes: Uint8Array, nextTurn: NextTurn): Promise<string[]> {
  const read = async (encoding: string, fatal = false) => {
    const decoder = new TextDecoder(encoding, { fatal });
    const parts: string[] = [];
    for (let at = 0; at < bytes.length; at += SLICE) {
      parts.push(decoder.decode(bytes.subarray(at, at + SLICE), { stream: at + SLICE < bytes.length }));
      await nextTurn();
    }
    return parts;
  };
  const marked = MARKS.find(([, mark]) => mark.every((byte, at) => bytes[at] === byte));
  if (marked) return read(marked[0]);
  try {
    return await read("utf-8", true);
  } catch (error) {
    if (!(error instanceof TypeError)) throw error;
  }
  const parts = await read("utf-8");
  return isMostlyWhole(parts) ? parts : read(olderEncoding(bytes));
}

/** `untitled` is the name of folders that have none; `nextTurn` is asked between parts of the work, and lets others do theirs. */
export async function readImportFile(bytes: Uint8Array, untitled: string, nextTurn: NextTurn): Promise<ReadBookmarks> {
  if (bytes.length > MOST_BYTES) throw new Error("This file is too large.");
  if (!isArchive(bytes)) {
    const parts = await decode(bytes, nextTurn);
    const entries = await readBookmarkFile(parts, nextTurn);
    return entries ? itemsOfEntries(entries, untitled, nextTurn) : new CsvBookmarkImporter().parse(parts.join(""));
  }
  const tables: ReadBookmarks[] = [];
  for (const table of await readArchive(bytes, nextTurn)) {
    tables.push(new CsvBookmarkImporter().parse((await decode(table, nextTurn)).join("")));
  }
  return { items: tables.flatMap(({ items }) => items), leftOut: tables.flatMap(({ leftOut }) => leftOut) };
}
