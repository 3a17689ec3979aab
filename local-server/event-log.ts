/**
 * The log of each account's changes. Pages keep in step by asking for what follows the last event that they have seen,
 * so the numbers of an account's events have no gaps.
 */
import type { NewEvent, SyncEvent } from "../shared/protocol/index.ts";
import type { Database } from "./database.ts";

/** The number of the account's last event; 0 before the first. */
export function lastSeq(database: Database, account: number): number {
  const row = database.one<{ seq: number | null }>("SELECT max(seq) AS seq FROM event WHERE account = ?", account);
  return row?.seq ?? 0;
}

/** Adds one change to the log, within the transaction that makes it. Answers the event's `sync_id`. */
export function logEvent(database: Database, account: number, event: NewEvent): number {
  return database.transaction(
    () =>
      database.run(
        "INSERT INTO event (account, seq, body) VALUES (?, ?, ?)",
        account,
        lastSeq(database, account) + 1,
        JSON.stringify(event),
      ).id,
  );
}

interface EventRow {
  seq: number;
  sync_id: number;
  body: string;
}

function eventFrom({ seq, sync_id, body }: EventRow): SyncEvent {
  return { seq, sync_id, ...JSON.parse(body) } as SyncEvent;
}

/** Every event after the one with the number `cursor`, in order. */
export function eventsAfter(database: Database, account: number, cursor: number): SyncEvent[] {
  return database
    .all<EventRow>("SELECT seq, sync_id, body FROM event WHERE account = ? AND seq > ? ORDER BY seq", account, cursor)
    .map(eventFrom);
}

/** The events that one write has caused, by the first and the last of their ids: nothing else is written meanwhile. */
export function eventsBetween(database: Database, first: number, last: number): SyncEvent[] {
  return database
    .all<EventRow>("SELECT seq, sync_id, body FROM event WHERE sync_id BETWEEN ? AND ? ORDER BY sync_id", first, last)
    .map(eventFrom);
}
