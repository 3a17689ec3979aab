/** Reads a file that the user has selected for importing, from any program. */
import { readBookmarkFile } from "../bookmark-file/index.ts";
import { CsvBookmarkImporter, isArchive, readArchive } from "../csv/index.ts";
import type { ReadBookmarks } from "../read-bookmarks.ts";
import { itemsOfEntries } from "./items-of-entries.ts";

type NextTurn = () => Promise<void> | undefined;

/** In bytes. A hundred thousand bookmarks with their icons need half of it. */
const MAX_BYTES = 256 * 1024 * 1024;
/** In bytes. A slice takes a few milliseconds. */
const SLICE = 128 * 1024;

/** The byte order marks of encodings */
const MARKS = [
  ["utf-8", [0xef, 0xbb, 0xbf]],
  ["utf-16le", [0xff, 0xfe]],
  ["utf-16be", [0xfe, 0xff]],
] as const;

/**
 * The encoding of a text that isn't UTF-8. Bookmark files name it, but some wrongly say UTF-8, because they were saved
 * with an old editor.
 */
function olderEncoding(bytes: Uint8Array): string {
  const head = new TextDecoder("windows-1252").decode(bytes.subarray(0, 1000));
  const [, name = ""] = /charset=["']?([\w:.-]+)/i.exec(head) ?? [];
  try {
    const { encoding } = new TextDecoder(name);
    if (!encoding.startsWith("utf-")) return encoding;
  } catch {
    // There is no name, or an unknown one.
  }
  return "windows-1252";
}

/** Whether most non-ASCII characters were decoded correctly, because some programs cut titles within a character */
function isMostlyWhole(parts: readonly string[]): boolean {
  const count = (letters: RegExp) => parts.reduce((sum, part) => sum + (part.match(letters)?.length ?? 0), 0);
  return count(/[\u0080-\uFFFC]/g) > count(/\uFFFD/g);
}

/** Decodes the text in parts. Old programs and spreadsheets use other encodings, and rarely specify them. */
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

/**
 * Reads the bookmarks of an exported file. `untitled` is the name for folders without one. `nextTurn` is called between
 * parts of the work, to keep the page responsive.
 */
export async function readImportFile(bytes: Uint8Array, untitled: string, nextTurn: NextTurn): Promise<ReadBookmarks> {
  if (bytes.length > MAX_BYTES) throw new Error("This file is too large.");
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
