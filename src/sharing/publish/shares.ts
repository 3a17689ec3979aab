/** What the open account shares, as stored by the server, and the requests that change it */
import type { AnswerOf, PostOf, Refused, WebFeedShareRecord } from "../../../shared/protocol/index.ts";
import { callProcedure } from "../../server/requests/index.ts";
import { account } from "../../server/state/index.ts";

/** How a folder is shared, 0 for the whole account; undefined without an address */
export function shareOf(folder: number): WebFeedShareRecord | undefined {
  return account.web_feeds?.[folder];
}

type ShareProcedure =
  "checkShareURL" | "generateShareURL" | "webfeed_enabled" | "webfeed_password" | "webfeed_reset_visitors";

/**
 * Changes how a folder is shared. When this resolves, the account's state is up to date. Changes of one folder are sent
 * one after the other.
 */
export function changeShare<Name extends ShareProcedure>(
  name: Name,
  folder: number,
  fields: Omit<PostOf<Name>, "stack_id" | "sync" | "request_id">,
): Promise<Exclude<AnswerOf<Name>, Refused>> {
  const post = { ...fields, stack_id: folder, sync: () => account.sync } as unknown as PostOf<Name>;
  return callProcedure(name, post, { sync: `share ${folder}`, appliesEvents: true }) as Promise<
    Exclude<AnswerOf<Name>, Refused>
  >;
}
