/** Makes sure before an import that every item can be stored, even in an encrypted account. */
import { maxEncryptedFieldBytes, tokenizeTags } from "../../../shared/bookmarks/index.ts";
import type { ImportedBookmarkItem } from "../../../shared/protocol/index.ts";
import { completeAddress, type LeftOut, type ReadBookmarks } from "../read-bookmarks.ts";

export interface FittingBookmarks extends ReadBookmarks {
  /** The names of items whose texts were too long */
  shortened: string[];
}

const room = new Uint8Array(maxEncryptedFieldBytes);
const encoder = new TextEncoder();
/** Lone surrogates can't be stored. */
const LONE_SURROGATE = /\p{Surrogate}/gu;

/** The beginning of a text that can be stored */
function cut(text: string): string {
  // A UTF-16 unit takes at most three bytes.
  const whole = text.length * 3 <= room.length ? text : text.slice(0, encoder.encodeInto(text, room).read);
  return whole.replace(LONE_SURROGATE, "\uFFFD");
}

/** Removes whole tags until the rest fits. */
function cutTags(text: string): string {
  const start = cut(text);
  return start.length === text.length ? start : start.slice(0, tokenizeTags(start).at(-1)?.start).trimEnd();
}

/** `nextTurn` is called after each item, to keep the page responsive. */
export async function fitItems(
  { items, leftOut }: ReadBookmarks,
  nextTurn: () => Promise<void> | undefined,
): Promise<FittingBookmarks> {
  const fitting: ImportedBookmarkItem[] = [];
  const tooLong: LeftOut[] = [];
  const shortened: string[] = [];
  for (const item of items) {
    const { description = "", link, notes = "", tags = "" } = item;
    // Programs use the address if there is no title. Without it, the item looks the same and can get the title of its
    // web page.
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
