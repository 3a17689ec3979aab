/** The calls by which the sync engine, and whoever changes items or settings, reach the open account. */
import type { AnswerOf, PostOf, ProcedureName, SettingName } from "../../../shared/protocol/index.ts";
import { type CallAnswer, callProcedure } from "../requests/index.ts";
import { AppState, announceAccountChange } from "../state/index.ts";

/** Told to people when a change isn't saved. */
const SAVE = "bookmark-save";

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
  { tells = true } = {},
): Promise<CallAnswer<Name>> {
  const sync = () => AppState.bookmarks.sync;
  return callProcedure(proc, { sync, ...fields }, { sync: "stacks", ...(tells && { failureCategory: SAVE }) });
}

/**
 * Saves a setting that the page has changed already, after the earlier choices of the same one. The user is told of a failure,
 * unless `tells` is false.
 */
export function saveSetting(name: SettingName, value: number | string, { tells = true } = {}): void {
  void announceAccountChange("settings", { name, value }, true);
  const sync = () => AppState.bookmarks.sync;
  const options = { sync: name, takesEvents: true, ...(tells && { failureCategory: SAVE }) };
  // The request path has told people, where they are to know.
  callProcedure(name, { sync, value } as PostOf<SettingName>, options).catch(() => {});
}
