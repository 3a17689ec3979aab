/**
 * Counts the contents of a bookmark tree. The settings, the app status and the encryption dialogs call this through
 * `BookmarksState`.
 */
import { FOLDER, ROOT_ID, type StackChildren, type StackEntry, type StackMap } from "./stack-record.ts";

/** The number of links and documents, of folders, and of marked folders */
export type BookmarkTotals = [links: number, folders: number, marked: number];

/** Counts everything in and below a folder, given by its children. Folders with an entry in `marks` are marked. */
export function bookmarkTotals(
  tree: StackMap,
  children: StackChildren | undefined,
  marks: { readonly [stackId: number]: unknown },
  totals: BookmarkTotals = [0, 0, 0],
): BookmarkTotals {
  if (children === tree[ROOT_ID] && marks[ROOT_ID]) totals[2]++;
  for (const { 0: record } of Object.values<StackEntry>(children ?? {})) {
    const { is_url, stack_id, webfeed_source } = record;
    // The contents of another user's collection that was opened from a link. The account only contains the link.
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

/** Whether a tree contains more items and non-empty folders than the limit. Stops counting there. */
export function hasMoreItemsThan(tree: StackMap, limit: number): boolean {
  let count = 0;
  for (const parentId in tree) {
    count += 1 + Object.keys(tree[parentId]!).length;
    if (count > limit) return true;
  }
  return false;
}
