/**
 * The format of bookmarks on the clipboard: the markup of bookmark files, which other programs can read too. Pasting
 * restores exactly what was copied.
 */
import {
  childrenInOrder,
  FOLDER,
  LINK,
  locateStackItem,
  type StackMap,
  type StackRecord,
  TEXT_DOCUMENT,
} from "../../../shared/bookmarks/index.ts";
import { escapeHtml, textAttributes } from "../bookmark-file/index.ts";
import { asOwnItem, nameOf } from "../own-items.ts";

/** A copied link or folder */
export interface ClipboardBookmarkItem {
  type: "folder" | "link";
  name: string;
  /** For links */
  url: string;
  description: string;
  tags: string;
  notes: string;
  /** For folders */
  children: ClipboardBookmarkItem[];
}

export const DOCUMENT_UNSUPPORTED = "document_export_unsupported";

/** The records whose folders aren't included themselves, in order */
function outermost(tree: StackMap, records: readonly StackRecord[]): StackRecord[] {
  const given = new Set(records.filter(({ is_url }) => is_url === FOLDER).map(({ stack_id }) => stack_id));
  return records.filter((record) => {
    const met = new Set<number>();
    for (let id = record.parent_id; id > 0 && !met.has(id); ) {
      if (given.has(id)) return false;
      met.add(id);
      id = locateStackItem(tree, id)?.parentId ?? 0;
    }
    return true;
  });
}

function itemOf(record: StackRecord): ClipboardBookmarkItem {
  const { description = "", is_url, notes = "", tags = "", value } = record;
  if (is_url === TEXT_DOCUMENT) {
    throw Object.assign(new Error("Text documents can't be copied as bookmarks."), { code: DOCUMENT_UNSUPPORTED });
  }
  const isLink = is_url === LINK;
  const texts = { name: nameOf(record), url: isLink ? value : "", description, tags, notes };
  return { type: isLink ? "link" : "folder", ...texts, children: [] };
}

/** The items with everything below them. Throws if they include a text document. */
export function buildClipboardTree(tree: StackMap, records: readonly StackRecord[]): ClipboardBookmarkItem[] {
  const items: ClipboardBookmarkItem[] = [];
  const open = [{ records: outermost(tree, records.map(asOwnItem)), at: 0, items, id: 0 }];
  const openFolders = new Set<number>();
  while (open.length) {
    const list = open.at(-1)!;
    const record = list.records[list.at++];
    if (!record) {
      openFolders.delete(list.id);
      open.pop();
      continue;
    }
    const { is_url, stack_id: id } = record;
    if (openFolders.has(id)) throw new Error("Invalid bookmark folder structure.");
    const item = itemOf(record);
    list.items.push(item);
    if (is_url !== FOLDER) continue;
    openFolders.add(id);
    open.push({ records: childrenInOrder(tree, id).map(asOwnItem), at: 0, items: item.children, id });
  }
  return items;
}

/** Converts items to markup for the clipboard. */
export function toBookmarkHtml(items: readonly ClipboardBookmarkItem[]): string {
  const parts = ["<!DOCTYPE NETSCAPE-Bookmark-file-1>\n<DL><p>\n"];
  const open = [{ items, at: 0 }];
  while (open.length) {
    const list = open.at(-1)!;
    const item = list.items[list.at++];
    if (!item) {
      open.pop();
      parts.push(open.length ? "</DL><p></DT>\n" : "</DL><p>\n");
      continue;
    }
    const name = escapeHtml(item.name);
    if (item.type === "link") {
      parts.push(`<DT><A HREF="${escapeHtml(item.url)}"${textAttributes(item)}>${name}</A></DT>\n`);
      continue;
    }
    parts.push(`<DT><H3${textAttributes(item)}>${name}</H3>\n<DL><p>\n`);
    open.push({ items: item.children, at: 0 });
  }
  return parts.join("");
}

/** Whether a text may contain bookmarks: a link with an address, or a list of a bookmark file */
export function looksLikeBookmarkHtml(text: string): boolean {
  return /<a\s[^>]*?href\s*=|<dl[\s>]/i.test(text);
}
