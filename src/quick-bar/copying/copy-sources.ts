/**
 * The public collections that the copied items belong to. The server only searches the named collections for items of
 * other users, and needn't learn the addresses of all other links.
 */
import { locateStackItem, type StackEntry, type StackMap, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { AppState } from "../../server/state/index.ts";

/** The names of the collections that may contain the items, their contents or the folders above them */
export function collectionsOf(tree: StackMap, records: readonly StackRecord[]): string[] {
  const near = new Map<number, StackRecord>();
  for (const record of records) {
    for (let item: StackRecord | undefined = record; item && !near.has(item.stack_id); ) {
      near.set(item.stack_id, item);
      item = locateStackItem(tree, item.parent_id)?.item;
    }
  }
  // The set grows during the loop.
  const below = new Set(records);
  for (const { stack_id: id } of below) {
    for (const { 0: item } of Object.values<StackEntry>(tree[id] ?? {})) {
      below.add(item);
      near.set(item.stack_id, item);
    }
  }
  const names = [...near.values()].flatMap(({ objWebFeed, value, webfeed_source }) => [
    webfeed_source,
    objWebFeed?.path,
    AppState.security!.resolveWebFeedSource(value),
  ]);
  return [...new Set(names.map(nameOf).filter(Boolean))];
}

function nameOf(source: unknown): string {
  return typeof source === "string" ? source.toLowerCase().replace(/[^a-z0-9-]/g, "") : "";
}
