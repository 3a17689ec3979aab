/** Finds the links for the preview of a folder. Pure functions; public collections of others are excluded. */
import {
  childrenInOrder,
  isPublicItem,
  LINK,
  type StackMap,
  type StackRecord,
} from "../../../shared/bookmarks/index.ts";

/** Whether an item is in a folder and belongs to the account */
export function isOwnItemOf(folderId: number, record: StackRecord): boolean {
  return Number(record.parent_id) === folderId && !isPublicItem(record) && !record.objWebFeed;
}

/** Whether an item is a link. Only links are shown; all other items may contain some. */
export function isLink({ is_url }: StackRecord): boolean {
  return Number(is_url) === LINK;
}

/** The folder's own links in order, then those of its subfolders, level by level, until there are enough */
export function firstFolderBookmarks(stacks: StackMap, folderId: number, limit = 20): StackRecord[] {
  const found: StackRecord[] = [];
  // The set grows during the loop.
  const folders = new Set([folderId]);
  for (const id of folders) {
    for (const record of childrenInOrder(stacks, id)) {
      if (!isOwnItemOf(id, record)) continue;
      if (!isLink(record)) folders.add(record.stack_id);
      else if (found.push(record) >= limit) return found;
    }
  }
  return found;
}
