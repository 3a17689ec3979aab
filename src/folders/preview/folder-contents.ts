/** What a look into a folder finds there. Pure functions; what others have published is left out. */
import {
  childrenInOrder,
  isPublicItem,
  LINK,
  type StackMap,
  type StackRecord,
} from "../../../shared/bookmarks/index.ts";

/** Whether an item lies in a folder and is the user's own. */
export function isOwnItemOf(folderId: number, record: StackRecord): boolean {
  return Number(record.parent_id) === folderId && !isPublicItem(record) && !record.objWebFeed;
}

/** Only links have something to show; whatever else is there may hold some. */
export function isLink({ is_url }: StackRecord): boolean {
  return Number(is_url) === LINK;
}

/** The folder's own links in their order, then those of the folders in it, level by level, until there are enough. */
export function firstFolderBookmarks(stacks: StackMap, folderId: number, limit = 20): StackRecord[] {
  const found: StackRecord[] = [];
  // Grows while it is walked.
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
