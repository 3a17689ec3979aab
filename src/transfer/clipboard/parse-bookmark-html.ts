/** Parses bookmarks from the clipboard. Loaded when something is first pasted. */
import { type BookmarkFileEntry, parseBookmarkFile } from "../bookmark-file/index.ts";
import { hasScheme } from "../read-bookmarks.ts";
import type { ClipboardBookmarkItem } from "./clipboard-form.ts";

/** Saved searches of Firefox, which no other program can open */
const SEARCH = /^place:/i;

/**
 * Firefox copies a folder as a list of definitions: the name of the folder, followed by its items. In bookmark files, the
 * name is a heading before the list, and a definition is a description.
 */
function asBookmarkFile(text: string): string {
  return text
    .replace(/<DL><DT>([^<]*)<\/DT>(?=\s)/g, "<DT><H3>$1</H3><DL>")
    .replace(/<DD>\r?\n(?=<(?:A|DL|DT|HR)\b)/g, "<DT>");
}

/** The folders and links in a text. Throws if a folder has no name, so that nothing is pasted. */
export function parseBookmarkHtml(text: string): ClipboardBookmarkItem[] {
  const items: ClipboardBookmarkItem[] = [];
  const waiting: [readonly BookmarkFileEntry[], ClipboardBookmarkItem[]][] = [
    [parseBookmarkFile(asBookmarkFile(text)), items],
  ];
  for (const [entries, into] of waiting) {
    for (const { address: url, children, description, name, notes, tags, type } of entries) {
      // The base of relative addresses isn't known.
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
