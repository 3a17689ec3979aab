/** Adds the events that the page has missed to an answer. This happens for every write and every ping. */
import type { Answer, SyncAnswer, WriteAnswer } from "../../shared/protocol/index.ts";
import { loadRefusalFor } from "../access/index.ts";
import type { Database } from "../database/index.ts";
import { eventsAfter, type Log } from "../log/index.ts";
import type { Call, Entry } from "./call.ts";
import { type RawAnswer, withJson } from "./raw-answer.ts";

/** Tells a page that its data can't be brought up to date. */
export const REFRESH_REQUIRED: Pick<SyncAnswer, "updateSync" | "refresh_required"> = {
  updateSync: [],
  refresh_required: true,
};

/** Adds all events after `cursor` to an answer, or tells the page to reload. */
export async function withEvents<Reply extends Answer>(
  database: Database,
  log: Log,
  answer: Reply,
  cursor: number,
): Promise<(Reply & typeof REFRESH_REQUIRED) | RawAnswer> {
  const { sync_id, sync_ids } = answer as Pick<WriteAnswer, "sync_id" | "sync_ids">;
  const own = sync_ids?.length ?? (sync_id ? 1 : 0);
  const events = await eventsAfter(database, log, cursor, own);
  return events ? withJson(answer, "updateSync", events) : { ...answer, ...REFRESH_REQUIRED };
}

/**
 * The same for calls by which visitors access their own data. If they may not see the collection, they get no events,
 * and the next ping tells their page.
 */
export async function withVisibleEvents<Reply extends Answer>(
  call: Call & Entry,
  answer: Reply,
  cursor: number | undefined,
): Promise<Reply | RawAnswer> {
  const { database, log, visit } = call;
  if (cursor === undefined || (visit && loadRefusalFor(call, visit.collection, visit.visitor))) return answer;
  return withEvents(database, log, answer, cursor);
}
