/**
 * The logs of changes, one for each account and each public collection. Pages stay up to date by asking for everything
 * after the last event that they have seen, so the numbers of the events must have no gaps.
 */
import type { NewEvent } from "../../shared/protocol/index.ts";
import type { Database, View } from "../database/index.ts";

/** The log that a page follows */
export interface Log {
  readonly of: "account" | "collection";
  readonly id: number;
}

export const LOG_TABLES = { account: "event", collection: "collection_event" } as const;

/** If a page has missed more events than this, reloading is faster. */
export const MAX_MISSED_EVENTS = 20_000;
/** Limits the time for one request. */
const DROPPED_AT_ONCE = 1000;

/** The number of the log's last event; 0 before the first one */
export function lastSeq(view: View, { id, of }: Log): number {
  const row = view.one<{ seq: number | null }>(`SELECT max(seq) AS seq FROM ${LOG_TABLES[of]} WHERE ${of} = ?`, id);
  return row?.seq ?? 0;
}

/** Adds a change to an account's log, within the transaction that makes it. Returns the event's `sync_id`. */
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
 * Deletes the oldest events of an account's logs, a few at a time. Pages that would need them have to reload. The last
 * events always stay, because the next number depends on them.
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
      lastSeq(database, log) - MAX_MISSED_EVENTS,
    );
  }
}
