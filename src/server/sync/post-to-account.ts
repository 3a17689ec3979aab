/** The calls by which the sync engine, and whoever changes items, reach the open account. */
import type { AnswerOf, PostOf, ProcedureName } from "../../../shared/protocol/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { type CallAnswer, callNow, callProcedure } from "../requests/index.ts";
import { AppState, type SyncAnswer } from "../state/index.ts";

/** Told to people when a change isn't saved. */
export const SAVE = "bookmark-save" as const;

/** How long an answer may take, in milliseconds. A connection that is lost while the computer sleeps may never say so. */
const PATIENCE = 30_000;

/** Asks for everything that has happened to the account since the cursor. Without a network that waits until it is back. */
export function askForEvents(fields: Omit<PostOf<"sync">, "sync"> = {}): Promise<AnswerOf<"sync">> {
  const post = { sync: () => AppState.bookmarks.sync, ping: true, ...fields };
  const signal = navigator.onLine ? AbortSignal.timeout(PATIENCE) : undefined;
  return callProcedure("sync", post, { ofAccount: true, ...(signal && { signal }) });
}

/**
 * Saves a change of items, in the order of the calls. The answer belongs to the sync engine. The user is told of refusals and
 * failures, unless `tells` is false. With `isAwaited` it is now or never: somebody can't go on before the answer.
 */
export function saveItems<Name extends ProcedureName>(
  proc: Name,
  fields: PostOf<Name>,
  { isAwaited, isKept, tells = true }: { isAwaited?: boolean; isKept?: boolean; tells?: boolean } = {},
): Promise<CallAnswer<Name>> {
  const sync = () => AppState.bookmarks.sync;
  return (isAwaited ? callNow : callProcedure)(
    proc,
    { sync, ...fields },
    { sync: "stacks", isKept, ...(tells && { failureCategory: SAVE }) },
  );
}

/**
 * Hands over the answer to an add or a copy. Its events put the new items into the tree, each in its place among all other changes.
 * They are saved, even where they can't be shown yet.
 */
export async function bringIntoTree(answer: SyncAnswer): Promise<void> {
  const { sync } = AppState.bookmarks.proc!;
  try {
    // What fails here is made good by the second step.
    await sync.generalUpdate!(answer).catch(() => {});
    await sync.settled!();
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED) throw error;
    console.error("New items are saved, but can't be shown yet.", error);
  }
}
