/** Converts the entries of a bookmark file to a list in which each folder is followed by its contents. */
import type { ImportedBookmarkItem } from "../../../shared/protocol/index.ts";
import type { BookmarkFileEntry } from "../bookmark-file/index.ts";
import { completeAddress, type LeftOut, type ReadBookmarks } from "../read-bookmarks.ts";

/** Saved searches of Firefox, which no other program can open */
const SEARCH = /^place:/i;
/** The base of these addresses isn't known. */
const RELATIVE = /^(?:\/(?!\/)|[.?#])/;

/**
 * `untitled` is the name for folders without one; `nextTurn` is called after each entry, to keep the page responsive.
 */
export async function itemsOfEntries(
  entries: readonly BookmarkFileEntry[],
  untitled: string,
  nextTurn: () => Promise<void> | undefined,
): Promise<ReadBookmarks> {
  const items: ImportedBookmarkItem[] = [];
  const leftOut: LeftOut[] = [];
  const open = [{ entries, at: 0 }];
  while (open.length) {
    const list = open.at(-1)!;
    const entry = list.entries[list.at++];
    if (!entry) {
      open.pop();
      continue;
    }
    await nextTurn();
    const { address, children, description, name, notes, tags, type } = entry;
    const texts = { name_decoded: true, level: open.length, description, tags, notes } as const;
    if (type === "folder") {
      items.push({ type, name: name.trim() ? name : untitled, ...texts });
      open.push({ entries: children, at: 0 });
    } else if (RELATIVE.test(address)) leftOut.push({ name: name.trim() || address, reason: "unreadable-address" });
    else if (address && !SEARCH.test(address)) items.push({ type, name, link: completeAddress(address), ...texts });
    else if (!address && name.trim()) leftOut.push({ name: name.trim(), reason: "no-address" });
  }
  return { items, leftOut };
}
