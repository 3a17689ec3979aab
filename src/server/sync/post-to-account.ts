/** The calls by which the sync engine, and whoever changes items, reach the open account. */
import type { AnswerOf, PostOf, ProcedureName } from "../../../shared/protocol/index.ts";
import { type CallAnswer, callProcedure } from "../requests/index.ts";
import { AppState } from "../state/index.ts";

/** Told to people when a change isn't saved. */
export const SAVE = "bookmark-save" as const;

/** Asks for everything that has happened to the account since the cursor. */
export function askForEvents(fields: Omit<PostOf<"sync">, "sync"> = {}): Promise<AnswerOf<"sync">> {
  return callProcedure("sync", { sync: () => AppState.bookmarks.sync, ping: true, ...fields }, { ofAccount: true });
}

/**
 * Saves a change of items, in the order of the calls. The answer belongs to the sync engine. The user is told of refusals and
 * failures, unless `tells` is false.
 */
export function saveItems<Name extends ProcedureName>(
  proc: Name,
  fields: PostOf<Name>,
  { isKept, tells = true }: { isKept?: boolean; tells?: boolean } = {},
): Promise<CallAnswer<Name>> {
  const sync = () => AppState.bookmarks.sync;
  return callProcedure(proc, { sync, ...fields }, { sync: "stacks", isKept, ...(tells && { failureCategory: SAVE }) });
}
