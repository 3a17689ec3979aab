/** The events that a page has missed */
import type { NewEvent } from "../../shared/protocol/index.ts";
import type { Database, View } from "../database/index.ts";
import { CurrentTexts } from "./collection-log.ts";
import { LOG_TABLES, type Log, lastSeq, MAX_MISSED_EVENTS } from "./event-log.ts";

/** After this many events, other requests are answered. */
const BATCH = 1000;

/**
 * All events after `cursor`, in order: a list of `SyncEvent` as pieces of JSON. Undefined if the page has to reload,
 * because it has missed too many, the next event has been deleted, or it knows events that this log doesn't contain,
 * for example after restoring a backup. `own` events of the page itself aren't counted.
 */
export function eventsAfter(database: Database, log: Log, cursor: number, own = 0): Promise<Uint8Array[] | undefined> {
  return database.readInPortions(function* (view) {
    const last = lastSeq(view, log);
    if (cursor === last) return [Buffer.from("[]")];
    if (cursor > last || last - cursor - own > MAX_MISSED_EVENTS || !hasEvent(view, log, cursor + 1)) return undefined;
    const read = log.of === "account" ? accountReader(view, log.id) : collectionReader(view, log.id);
    const pieces: Uint8Array[] = [];
    for (let from = cursor; from < last; from += BATCH) {
      if (pieces.length) yield;
      pieces.push(Buffer.from(pieces.length ? "," : "["), read(from, Math.min(from + BATCH, last)));
    }
    return [...pieces, Buffer.from("]")];
  });
}

/** Reads the events after one number up to another, as JSON separated by commas. */
type Reader = (from: number, to: number) => Uint8Array;

/** SQLite creates the JSON, which is several times faster than reading rows. */
function accountReader(view: View, account: number): Reader {
  return (from, to) => {
    const row = view.one<{ text: ArrayBuffer }>(
      `SELECT CAST(group_concat(
         '{"seq":' || seq || ',"sync_id":' || sync_id || ',' || substr(body, 2), ',' ORDER BY seq
       ) AS BLOB) AS text
       FROM event WHERE account = ? AND seq > ? AND seq <= ?`,
      account,
      from,
      to,
    );
    return new Uint8Array(row!.text);
  };
}

function collectionReader(view: View, collection: number): Reader {
  const words = new CurrentTexts(view, collection);
  return (from, to) => {
    const rows = view.all<{ seq: number; sync_id: number; body: string }>(
      "SELECT seq, sync_id, body FROM collection_event WHERE collection = ? AND seq > ? AND seq <= ? ORDER BY seq",
      collection,
      from,
      to,
    );
    const events = rows.map(({ body, ...numbers }) => ({ ...numbers, ...words.putInto(JSON.parse(body) as NewEvent) }));
    return Buffer.from(JSON.stringify(events).slice(1, -1));
  };
}

function hasEvent(view: View, { id, of }: Log, seq: number): boolean {
  return view.one(`SELECT 1 FROM ${LOG_TABLES[of]} WHERE ${of} = ? AND seq = ?`, id, seq) !== undefined;
}

/** Whether a text of an item may have been edited after the event with the number `cursor` */
export function isEditedAfter(view: View, log: Log, cursor: number, stackId: number, key: string): boolean {
  const { id, of } = log;
  // The log no longer contains the next events. Pages of the account then reload and merge both texts. Public pages
  // don't store edits, so theirs are accepted.
  if (of === "account" && cursor < lastSeq(view, log) && !hasEvent(view, log, cursor + 1)) return true;
  const edit = view.one(
    `SELECT 1 FROM ${LOG_TABLES[of]} WHERE ${of} = ? AND seq > ? AND body ->> '$.event_action' = 'edit'
       AND body ->> '$.key' = ? AND CAST(body ->> '$.stack_id' AS INTEGER) = ? LIMIT 1`,
    id,
    cursor,
    key,
    stackId,
  );
  return edit !== undefined;
}
