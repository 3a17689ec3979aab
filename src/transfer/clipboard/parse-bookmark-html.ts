/** Reads bookmarks off the clipboard. Loaded with the first paste. */
import { type BookmarkFileEntry, parseBookmarkFile } from "../bookmark-file/index.ts";
import { hasScheme } from "../read-bookmarks.ts";
import type { ClipboardBookmarkItem } from "./clipboard-form.ts";

/** Searches of one browser, which no other program can open. */
const SEARCH = /^place:/i;

/** The folders and links of a text. Throws when a folder has no name: nothing comes in then. */
export function parseBookmarkHtml(text: string): ClipboardBookmarkItem[] {
  const items: ClipboardBookmarkItem[] = [];
  const waiting: [readonly BookmarkFileEntry[], ClipboardBookmarkItem[]][] = [[parseBookmarkFile(text), items]];
  for (const [entries, into] of waiting) {
    for (const { address: url, children, description, name, notes, tags, type } of entries) {
      // What is relative leads nowhere from here.
      if (type === "link" && (!hasScheme(url) || SEARCH.test(url))) continue;
      const item: ClipboardBookmarkItem = {
        type,
        ...{ name: name.trim() || url, url, description, tags, notes },
        children: [],
      };
      if (!item.name) throw new Error("A bookmark folder in the clipboard has no name.");
      into.push(item);
      waiting.push([children, item.children]);
    }
  }
  return items;
}
