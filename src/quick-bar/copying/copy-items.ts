/**
 * The one way to copy items: for a selection, and for shortcuts onto the quick bar and off it. The server makes the copies, the
 * events of its answer put them into the tree, and their rows are drawn here.
 */
import { childrenInOrder, locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { ProcedureError } from "../../server/requests/index.ts";
import { AppState, account } from "../../server/state/index.ts";
import { bringIntoTree, type Destination, placeIn, saveItems } from "../../server/sync/index.ts";
import { collectionsOf } from "./copy-sources.ts";

export interface CopyHooks {
  /**
   * Gets every copy that was made on an encrypted account, with what lies below it: those of other people's items are still to be
   * sealed.
   */
  secureCopies?(copies: readonly StackRecord[]): void;
}

export const copyHooks: CopyHooks = {};

export interface CopyOptions {
  /** The copies are in the tree, and their rows come now: what has played them can go. */
  onCopied?(): void;
}

/**
 * The ids of copies that got no answer, by what was copied. The server may have made them: whoever tries again sends the same id
 * and gets the same copies, not a second time.
 */
const unanswered = new Map<string, string>();

/**
 * Copies items with everything below them, and answers the copies as the tree holds them, in their order. Rejects when the server
 * refuses or doesn't answer, and when the account was left; the caller tells people.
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
  await bringIntoTree(answer);
  // Others may have moved or removed some meanwhile.
  const copies = stacks.flatMap(({ parent_id, stack_id }) => locateStackItem(account.stack, stack_id, parent_id) ?? []);
  try {
    onCopied?.();
    account.stackMenu?.alignLists?.([parent_id]);
  } finally {
    // Whatever became of their rows.
    if (account.key_check && copies.length) copyHooks.secureCopies?.(copies.map(({ item }) => item));
  }
  return copies.filter(({ parentId }) => parentId === parent_id).map(({ item }) => item);
}

async function send(post: Parameters<typeof saveItems<"duplicate">>[1]) {
  const key = JSON.stringify([account.hash, post]);
  const request_id = unanswered.get(key) ?? crypto.randomUUID();
  unanswered.delete(key);
  try {
    return await saveItems("duplicate", { ...post, request_id }, { tells: false });
  } catch (error) {
    if (!(error instanceof ProcedureError && error.isFinal)) {
      unanswered.set(key, request_id);
      // The copies may be there, and only the answer was lost.
      void AppState.bookmarks.proc?.sync.pingUpdate?.({ force: true });
    }
    throw error;
  }
}
