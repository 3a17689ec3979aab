/**
 * Copies items: selected ones, and shortcuts to or from the quick bar. The server makes the copies, the events in its
 * answer add them to the tree, and this module renders their rows.
 */
import { childrenInOrder, locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { ProcedureError } from "../../server/requests/index.ts";
import { AppState, account } from "../../server/state/index.ts";
import { type Destination, insertAddedItems, placeIn, saveItems } from "../../server/sync/index.ts";
import { collectionsOf } from "./copy-sources.ts";

export interface CopyHooks {
  /**
   * Receives all copies made in an encrypted account, including those below them. Copies of other users' items still
   * have to be encrypted.
   */
  secureCopies?(copies: readonly StackRecord[]): void;
}

export const copyHooks: CopyHooks = {};

export interface CopyOptions {
  /**
   * Called when the copies are in the tree, before their rows are rendered, so that their placeholders can be removed.
   */
  onCopied?(): void;
}

/**
 * The request ids of copies that got no answer, by what was copied. The server may have made them, so a second attempt
 * uses the same id and gets the same copies.
 */
const unanswered = new Map<string, string>();

/**
 * Copies items with everything inside them. Resolves with the copies from the tree, in their order. Rejects if the
 * server refuses or doesn't respond, and if the account was left; the caller has to tell the user.
 */
export async function copyItems(
  records: readonly StackRecord[],
  destination: Destination,
  { onCopied }: CopyOptions = {},
): Promise<StackRecord[]> {
  const { parent_id } = destination;
  const post = {
    parent_id,
    stack_ids: records.map(({ stack_id }) => stack_id).join(","),
    order_id: placeIn(childrenInOrder(account.stack, parent_id), destination),
    webfeed_sources: JSON.stringify(collectionsOf(account.stack, records)),
  };
  const { stacks, ...answer } = await send(post);
  await insertAddedItems(answer);
  // Others may have moved or deleted some in the meantime.
  const copies = stacks.flatMap(({ parent_id, stack_id }) => locateStackItem(account.stack, stack_id, parent_id) ?? []);
  try {
    onCopied?.();
    account.stackMenu?.alignLists?.([parent_id]);
  } finally {
    // Even if rendering the rows has failed
    if (account.key_check && copies.length) copyHooks.secureCopies?.(copies.map(({ item }) => item));
  }
  return copies.filter(({ parentId }) => parentId === parent_id).map(({ item }) => item);
}

async function send(post: Parameters<typeof saveItems<"duplicate">>[1]) {
  const key = JSON.stringify([account.hash, post]);
  const request_id = unanswered.get(key) ?? crypto.randomUUID();
  unanswered.delete(key);
  try {
    return await saveItems("duplicate", { ...post, request_id }, { reportsFailure: false });
  } catch (error) {
    if (!(error instanceof ProcedureError && error.isFinal)) {
      unanswered.set(key, request_id);
      // The copies may have been made although the answer was lost.
      void AppState.bookmarks.proc?.sync.pingUpdate?.({ force: true });
    }
    throw error;
  }
}
