/** Reads a file that somebody has chosen to import, whatever program it comes from. */
import { readBookmarkFile } from "../bookmark-file/index.ts";
import { CsvBookmarkImporter, isArchive, readArchive } from "../csv/index.ts";
import type { ReadBookmarks } from "../read-bookmarks.ts";
import { itemsOfEntries } from "./items-of-entries.ts";

type NextTurn = () => Promise<void> | undefined;

/** In bytes. A hundred thousand bookmarks with their icons take half of it. */
const MOST_BYTES = 256 * 1024 * 1024;
const SLICE = 1024 * 1024;

/** Old programs and spreadsheets write other encodings than today's, and don't say so. */
async function decode(bytes: Uint8Array, nextTurn: NextTurn, encoding?: string): Promise<string> {
  const byMark = bytes[0] === 0xff && bytes[1] === 0xfe ? "utf-16le" : "utf-8";
  const decoder = new TextDecoder(encoding ?? byMark, { fatal: !encoding });
  const parts: string[] = [];
  try {
    for (let at = 0; at < bytes.length; at += SLICE) {
      parts.push(decoder.decode(bytes.subarray(at, at + SLICE), { stream: at + SLICE < bytes.length }));
      await nextTurn();
    }
  } catch (error) {
    if (encoding) throw error;
    return decode(bytes, nextTurn, "windows-1252");
  }
  return parts.join("");
}

function isBookmarkFile(text: string): boolean {
  return text.trimStart().startsWith("<") && /<dl[\s>]/i.test(text);
}

/** `untitled` is the name of folders that have none; `nextTurn` is asked between parts of the work, and lets others do theirs. */
export async function readImportFile(bytes: Uint8Array, untitled: string, nextTurn: NextTurn): Promise<ReadBookmarks> {
  if (bytes.length > MOST_BYTES) throw new Error("This file is too large.");
  if (!isArchive(bytes)) {
    const text = await decode(bytes, nextTurn);
    if (!isBookmarkFile(text)) return new CsvBookmarkImporter().parse(text);
    return itemsOfEntries(await readBookmarkFile(text, nextTurn), untitled);
  }
  const tables: ReadBookmarks[] = [];
  for (const table of await readArchive(bytes, nextTurn)) {
    tables.push(new CsvBookmarkImporter().parse(await decode(table, nextTurn)));
  }
  return { items: tables.flatMap(({ items }) => items), leftOut: tables.flatMap(({ leftOut }) => leftOut) };
}
