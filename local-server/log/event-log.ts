/**
 * The logs of what has changed, one for each account and each public collection. Pages keep in step by asking for what
 * follows the last event that they have seen, so the numbers of a log's events have no gaps.
 */
import type { NewEvent } from "../../shared/protocol/index.ts";
import type { Database, View } from "../database/index.ts";

/** The log that a page follows. */
export interface Log {
  readonly of: "account" | "collection";
  readonly id: number;
}

export const LOG_TABLES = { account: "event", collection: "collection_event" } as const;

/** A page that has missed more loads anew: that is quicker than to repeat them. */
export const MOST_EVENTS = 20_000;
/** Nobody has to wait for the end of a long log. */
const DROPPED_AT_ONCE = 1000;

/** The number of the log's last event; 0 before the first. */
export function lastSeq(view: View, { id, of }: Log): number {
  const row = view.one<{ seq: number | null }>(`SELECT max(seq) AS seq FROM ${LOG_TABLES[of]} WHERE ${of} = ?`, id);
  return row?.seq ?? 0;
}

/** Adds one change to an account's log, within the transaction that makes it. Answers the event's `sync_id`. */
export function logEvent(database: Database, account: number, event: NewEvent): number {
  return database.transaction(
    () =>
      database.run(
        "INSERT INTO event (account, seq, body) VALUES (?, ?, ?)",
        account,
        lastSeq(database, { of: "account", id: account }) + 1,
        JSON.stringify(event),
      ).id,
  );
}

/**
 * Drops the oldest events of an account's logs, some at a time. Pages that would need them load anew. The last ones stay, and with
 * them the number that the next one follows.
 */
export function dropOldEvents(database: Database, account: number): void {
  const collections = database.all<{ id: number }>("SELECT id FROM collection WHERE account = ?", account);
  const logs: Log[] = [
    { of: "account", id: account },
    ...collections.map(({ id }) => ({ of: "collection", id }) as const),
  ];
  for (const log of logs) {
    const table = LOG_TABLES[log.of];
    database.run(
      `DELETE FROM ${table} WHERE sync_id IN (
         SELECT sync_id FROM ${table} WHERE ${log.of} = ? AND seq <= ? ORDER BY seq LIMIT ${DROPPED_AT_ONCE}
       )`,
      log.id,
      lastSeq(database, log) - MOST_EVENTS,
    );
  }
}
