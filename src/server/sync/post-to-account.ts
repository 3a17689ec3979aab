/** Calls procedures of the open account, for the sync engine and for all changes of items. */
import type { AnswerOf, PostOf, ProcedureName } from "../../../shared/protocol/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { type CallAnswer, callNow, callProcedure } from "../requests/index.ts";
import { AppState, type SyncAnswer } from "../state/index.ts";

/** The category of the notice for changes that couldn't be saved */
export const SAVE = "bookmark-save" as const;

/** In milliseconds. If a connection breaks while the computer sleeps, the request may never fail by itself. */
const TIMEOUT = 30_000;

/** Requests all events since the cursor. Without a network, waits until it is back. */
export function askForEvents(fields: Omit<PostOf<"sync">, "sync"> = {}): Promise<AnswerOf<"sync">> {
  const post = { sync: () => AppState.bookmarks.sync, ping: true, ...fields };
  return callProcedure("sync", post, { ofAccount: true, patience: TIMEOUT });
}

/**
 * Saves a change of items, in the order of the calls. The caller passes the answer to the sync engine. The user is told
 * about refusals and failures, unless `reportsFailure` is false. With `isAwaited`, the request doesn't wait for the
 * network, because the user is waiting for the answer.
 */
export function saveItems<Name extends ProcedureName>(
  proc: Name,
  fields: PostOf<Name>,
  {
    isAwaited,
    isKept,
    reportsFailure = true,
  }: { isAwaited?: boolean; isKept?: boolean; reportsFailure?: boolean } = {},
): Promise<CallAnswer<Name>> {
  const sync = () => AppState.bookmarks.sync;
  return (isAwaited ? callNow : callProcedure)(
    proc,
    { sync, ...fields },
    { sync: "stacks", isKept, ...(reportsFailure && { failureCategory: SAVE }) },
  );
}

/**
 * Passes on the answer to an add or a copy. Its events insert the new items into the tree, in order with all other
 * changes. The items are saved, even if they can't be shown yet.
 */
export async function insertAddedItems(answer: SyncAnswer): Promise<void> {
  const { sync } = AppState.bookmarks.proc!;
  try {
    // If this fails, the next step repairs it.
    await sync.generalUpdate!(answer).catch(() => {});
    await sync.settled!();
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED) throw error;
    console.error("New items are saved, but can't be shown yet.", error);
  }
}
