/**
 * The public collections that have to do with copied items. Other people's items lie there, and the server copies only what it is
 * told to look for: nobody else's business are the addresses of all other links.
 */
import { locateStackItem, type StackEntry, type StackMap, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { AppState } from "../../server/state/index.ts";

/** The names of the collections in which the items, what lies in them or the folders above them may lie. */
export function collectionsOf(tree: StackMap, records: readonly StackRecord[]): string[] {
  const near = new Map<number, StackRecord>();
  for (const record of records) {
    for (let item: StackRecord | undefined = record; item && !near.has(item.stack_id); ) {
      near.set(item.stack_id, item);
      item = locateStackItem(tree, item.parent_id)?.item;
    }
  }
  // The set grows while it is walked.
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
