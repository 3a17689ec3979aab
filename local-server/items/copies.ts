/**
 * Determines which of the requested items a user may copy. Ids are unique across all accounts, so knowing an id isn't
 * enough.
 */
import type { StackRecord } from "../../shared/bookmarks/index.ts";
import { findCollection, loadRefusalFor, visitorOf } from "../access/index.ts";
import type { AccountCall } from "../call/index.ts";
import { Inside } from "../log/index.ts";
import type { Original } from "./tree.ts";

/** The maximum number of collections to search */
const MAX_SOURCES = 100;

type Found = Original & Pick<StackRecord, "parent_id" | "order_id">;

/**
 * Those of the given items that may be copied, in the order of their folders: items of the account, and of the named
 * public collections that the caller may read. Items inside another one are copied with it, not twice.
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

/** Returns a function that tells whether an item is in one of the named collections and may be read. */
function readableFolders(call: AccountCall, sources: readonly unknown[]): (item: Found) => boolean {
  // Visitors are limited to the collection whose page they are on.
  const names = call.visit ? [] : sources.filter((name) => typeof name === "string").slice(0, MAX_SOURCES);
  const collections = names
    .map((name) => findCollection(call.database, name))
    .filter((collection) => collection !== undefined)
    .filter((collection) => !loadRefusalFor(call, collection, visitorOf(call, collection)));
  const holds = collections.map(({ account, folder }) => {
    // Only the contents can be copied, because the published folder itself belongs to its owner.
    const inside = new Inside(call.database, [folder]);
    return (item: Found) => item.account === account && inside.has(item.parent_id);
  });
  return (item) => holds.some((exists) => exists(item));
}
