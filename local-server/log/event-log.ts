/**
 * The logs of what has changed, one for each account and each public collection. Pages keep in step by asking for what
 * follows the last event that they have seen, so the numbers of a log's events have no gaps.
 */
import { setImmediate as letOthersRun } from "node:timers/promises";
import type { NewEvent } from "../../shared/protocol/index.ts";
import type { Database, View } from "../database/index.ts";

/** The log that a page follows. */
export interface Log {
  readonly of: "account" | "collection";
  readonly id: number;
}

const TABLES = { account: "event", collection: "collection_event" } as const;

/** So many events are read before others are answered. */
const PORTION = 1000;

/** The number of the log's last event; 0 before the first. */
export function lastSeq(view: View, { id, of }: Log): number {
  const row = view.one<{ seq: number | null }>(`SELECT max(seq) AS seq FROM ${TABLES[of]} WHERE ${of} = ?`, id);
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

/** Every event after the one with the number `cursor`, in order: a list of `SyncEvent`, as pieces of its JSON text. */
export async function eventsAfter(database: Database, log: Log, cursor: number): Promise<Uint8Array[]> {
  const last = lastSeq(database, log);
  const pieces: Uint8Array[] = [];
  // What stands in a log stays as it is, so nobody can get between the portions.
  for (let from = cursor; from < last; from += PORTION) {
    if (from > cursor) await letOthersRun();
    const row = database.one<{ text: ArrayBuffer | null }>(
      `SELECT CAST(group_concat(
         '{"seq":' || seq || ',"sync_id":' || sync_id || ',' || substr(body, 2), ',' ORDER BY seq
       ) AS BLOB) AS text
       FROM ${TABLES[log.of]} WHERE ${log.of} = ? AND seq > ? AND seq <= ?`,
      log.id,
      from,
      Math.min(from + PORTION, last),
    );
    if (row?.text) pieces.push(Buffer.from(pieces.length ? "," : "["), new Uint8Array(row.text));
  }
  return [...pieces, Buffer.from(pieces.length ? "]" : "[]")];
}
