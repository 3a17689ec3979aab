/** What somebody may copy of the items that they name: ids are unique over all accounts, so an id alone gives no right. */
import type { StackRecord } from "../../shared/bookmarks/index.ts";
import { findCollection, obstacleFor, visitorOf } from "../access/index.ts";
import type { AccountCall } from "../call/index.ts";
import { Inside } from "../log/index.ts";
import type { Original } from "./tree.ts";

/** So many collections are looked through at most. */
const MOST_SOURCES = 100;

type Found = Original & Pick<StackRecord, "parent_id" | "order_id">;

/**
 * The items with these ids that may be copied, in the order in which they lie in their folders: the account's own, and those of
 * the named public collections that whoever asks may read now. What lies in another one of them comes with it, not once more.
 */
export function copyableItems(call: AccountCall, ids: readonly number[], sources: readonly unknown[]): Original[] {
  const { account, database } = call;
  const found = database.all<Found>(
    `SELECT stack_id, is_url, account, parent_id, order_id FROM stack
     WHERE stack_id IN (SELECT value FROM json_each(?)) ORDER BY parent_id, order_id`,
    JSON.stringify(ids),
  );
  const isReadable = readableFolders(call, sources);
  const items = found.filter((item) => item.account === account.id || isReadable(item));
  const chosen = items.map(({ stack_id }) => stack_id);
  const inChosen = new Inside(database, chosen);
  return items.filter(({ parent_id }) => !inChosen.has(parent_id));
}

/** Whether an item lies in one of the named collections that may be read. */
function readableFolders(call: AccountCall, sources: readonly unknown[]): (item: Found) => boolean {
  // Visitors stay within the collection whose page they are on.
  const names = call.visit ? [] : sources.filter((name) => typeof name === "string").slice(0, MOST_SOURCES);
  const collections = names
    .map((name) => findCollection(call.database, name))
    .filter((collection) => collection !== undefined)
    .filter((collection) => !obstacleFor(call, collection, visitorOf(call, collection)));
  const holds = collections.map(({ account, folder }) => {
    // The published folder itself is its owner's.
    const inside = new Inside(call.database, [folder]);
    return (item: Found) => item.account === account && inside.has(item.parent_id);
  });
  return (item) => holds.some((isThere) => isThere(item));
}
