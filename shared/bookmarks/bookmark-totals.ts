/** How much a bookmark tree holds. Settings, the app status and the encryption dialogs ask through `BookmarksState`. */
import { FOLDER, ROOT_ID, type StackChildren, type StackEntry, type StackMap } from "./stack-record.ts";

/** Links with documents, folders, and those of the folders that are marked. */
export type BookmarkTotals = [links: number, folders: number, marked: number];

/** Adds up what lies in and below a folder, given by its children. An entry in `marks` marks a folder. */
export function bookmarkTotals(
  tree: StackMap,
  children: StackChildren | undefined,
  marks: { readonly [stackId: number]: unknown },
  totals: BookmarkTotals = [0, 0, 0],
): BookmarkTotals {
  if (children === tree[ROOT_ID] && marks[ROOT_ID]) totals[2]++;
  for (const { 0: record } of Object.values<StackEntry>(children ?? {})) {
    const { is_url, stack_id, webfeed_source } = record;
    // Somebody else's collection, opened from a link: the account has the link alone.
    if (is_url !== FOLDER || webfeed_source) {
      totals[0]++;
      continue;
    }
    totals[1]++;
    if (marks[stack_id]) totals[2]++;
    const below = tree[stack_id];
    if (below) bookmarkTotals(tree, below, marks, totals);
  }
  return totals;
}

/** Whether a tree has more items and folders with items than the limit. It counts no further than that. */
export function hasMoreItemsThan(tree: StackMap, limit: number): boolean {
  let count = 0;
  for (const parentId in tree) {
    count += 1 + Object.keys(tree[parentId]!).length;
    if (count > limit) return true;
  }
  return false;
}
