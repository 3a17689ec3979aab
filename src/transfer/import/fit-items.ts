/** Sees to it before an import begins that every item can be stored, on encrypted accounts as well. */
import { maxEncryptedFieldBytes, tokenizeTags } from "../../../shared/bookmarks/index.ts";
import type { ImportedBookmarkItem } from "../../../shared/protocol/index.ts";
import { completeAddress, type LeftOut, type ReadBookmarks } from "../read-bookmarks.ts";

export interface FittingBookmarks extends ReadBookmarks {
  /** The names of those whose texts were too long. */
  shortened: string[];
}

const room = new Uint8Array(maxEncryptedFieldBytes);
const encoder = new TextEncoder();
/** Half a character can't be stored. */
const LONE_SURROGATE = /\p{Surrogate}/gu;

/** The start of a text that can be stored. */
function cut(text: string): string {
  // No character takes more than three bytes for each of its units.
  const whole = text.length * 3 <= room.length ? text : text.slice(0, encoder.encodeInto(text, room).read);
  return whole.replace(LONE_SURROGATE, "\uFFFD");
}

/** None of them is cut in two. */
function cutTags(text: string): string {
  const start = cut(text);
  return start.length === text.length ? start : start.slice(0, tokenizeTags(start).at(-1)?.start).trimEnd();
}

/** `nextTurn` is asked after each item, and lets others work. */
export async function fitItems(
  { items, leftOut }: ReadBookmarks,
  nextTurn: () => Promise<void> | undefined,
): Promise<FittingBookmarks> {
  const fitting: ImportedBookmarkItem[] = [];
  const tooLong: LeftOut[] = [];
  const shortened: string[] = [];
  for (const item of items) {
    const { description = "", link, notes = "", tags = "" } = item;
    // Programs write the address where there is no title. It shows without that, and the page's title may take its place.
    const name = link !== undefined && completeAddress(item.name) === link ? "" : item.name;
    if (link !== undefined && cut(link).length < link.length) {
      tooLong.push({ name: name || link.slice(0, 100), reason: "long-address" });
      continue;
    }
    const texts = { name: cut(name), description: cut(description), notes: cut(notes), tags: cutTags(tags) };
    const isWhole =
      texts.name.length === name.length &&
      texts.description.length === description.length &&
      texts.notes.length === notes.length &&
      texts.tags.length === tags.length;
    if (!isWhole) shortened.push(texts.name);
    fitting.push({ ...item, ...texts, ...(link !== undefined && { link: cut(link) }) });
    await nextTurn();
  }
  return { items: fitting, leftOut: [...leftOut, ...tooLong], shortened };
}
