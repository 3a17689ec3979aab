/** Posts procedures to the open account's endpoint, for the sync engine and for whoever changes items. */

import type { AnswerOf, PostOf, ProcedureName, SettingName } from "../../../shared/protocol/index.ts";
import { canceledRequestError } from "../../core/errors/index.ts";
import { type AccountRequestParams, arequest, irequest } from "../requests/index.ts";
import { AppState, announceAccountChange, type SyncAnswer } from "../state/index.ts";

type Sender = typeof arequest | typeof irequest;

function post<Name extends ProcedureName>(
  send: Sender,
  proc: Name,
  fields: PostOf<Name>,
  options: AccountRequestParams,
): Promise<AnswerOf<Name>> {
  return new Promise((resolve, reject) => {
    const params: AccountRequestParams<AnswerOf<Name>> = {
      ...options,
      url: AppState.bookmarks.url!(),
      settleOnMaintenance: true,
      post: { proc, ...fields },
      success: resolve,
      failure: (_answer, status, error) =>
        reject(error ?? new Error(`No usable answer to "${proc}" (status ${status}).`)),
      onDiscard: () => reject(canceledRequestError()),
    };
    // It ends without a callback only when the page is led to the sign-in.
    send(params).then((response) => response && reject(canceledRequestError()), reject);
  });
}

/** Asks for everything that has happened to the account since the cursor. */
export function askForEvents(fields: Omit<PostOf<"sync">, "sync"> = {}): Promise<AnswerOf<"sync">> {
  return post(irequest, "sync", { sync: () => AppState.bookmarks.sync, ping: true, ...fields }, {});
}

/**
 * Saves a change of items, in the order of the calls. Resolves with the answer, which may be a refusal, and which belongs to
 * the sync engine. The user is told of refusals and failures, unless `tells` is false.
 */
export function saveItems<Name extends ProcedureName>(
  proc: Name,
  fields: PostOf<Name>,
  { tells = true } = {},
): Promise<AnswerOf<Name>> {
  const sync = () => AppState.bookmarks.sync;
  return post(
    arequest,
    proc,
    { sync, ...fields },
    { sync: "stacks", ...(tells && { failureCategory: "bookmark-save" }) },
  );
}

/**
 * Saves a setting that the page has changed already, after the earlier choices of the same one. The user is told of a failure,
 * unless `tells` is false.
 */
export function saveSetting(name: SettingName, value: number | string, { tells = true } = {}): void {
  const { proc, url } = AppState.bookmarks;
  void announceAccountChange("settings", { name, value }, true);
  void arequest<SyncAnswer>({
    url: url!(),
    sync: name,
    post: { proc: name, sync: proc!.sync.get, value },
    ...(tells && { failureCategory: "bookmark-save" }),
    success: (answer) => proc!.sync.generalUpdate?.(answer),
  });
}
