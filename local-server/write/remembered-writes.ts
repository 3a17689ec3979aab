/**
 * Remembers writes with a `request_id`, and their answers. If an answer was lost, the page repeats the request.
 * Carrying it out twice could add an item again, or undo a later change of another window.
 */
import type { StackRecord } from "../../shared/bookmarks/index.ts";
import type { AccountCall } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { Inside } from "../log/index.ts";

/** How long most of them are remembered, in milliseconds */
export const REMEMBERED_WRITE_LIFE = 30 * 24 * 60 * 60 * 1000;

/** What is known about a call before its fields are read */
export type PreparedCall = Omit<AccountCall, "recheckRights">;

export interface RememberedWrite {
  /** The ids of the write's events in the account's log */
  events: readonly number[];
  /** Fields of the answer */
  fields: object;
}

/** Replaces an added item in stored answers, so that its texts are stored only once, where they can be changed. */
interface AddedItem {
  added: number;
  sync_id: number;
}

/**
 * Remembers a write, within its transaction, if it has a `request_id`. `added` contains the ids of added items: such
 * writes are remembered forever, because a page may repeat an add after months.
 */
export function rememberWrite(call: AccountCall, write: RememberedWrite, added: ReadonlySet<number>): void {
  const { account, caller, database, forgets, now, requestId } = call;
  if (!requestId) return;
  const fields = JSON.stringify(write.fields, (_key, value: Partial<StackRecord> | null) => {
    const isRecord = value?.stack_id && value.sync_id && value.nickname !== undefined && added.has(value.stack_id);
    return isRecord ? ({ added: value.stack_id!, sync_id: value.sync_id! } satisfies AddedItem) : value;
  });
  database.run("DELETE FROM request WHERE until <= ?", now);
  database.run(
    "INSERT INTO request (account, caller, request_id, events, fields, until) VALUES (?, ?, ?, ?, ?, ?)",
    account.id,
    caller,
    requestId,
    JSON.stringify(write.events),
    forgets ? null : fields,
    added.size ? null : now + REMEMBERED_WRITE_LIFE,
  );
}

/**
 * Deletes the answers to an account's writes, but remembers that they were carried out. This is necessary when
 * encryption is turned on, because answers contain plain texts.
 */
export function forgetAnswers(database: Database, account: number): void {
  // Keep answers to adds, which contain only ids, and those that tell a page to merge a text and save it again.
  database.run(
    `UPDATE request SET fields = NULL
     WHERE account = ? AND until IS NOT NULL AND fields ->> '$.is_overtaken' IS NULL`,
    account,
  );
}

/** The earlier write with the same `request_id` */
export function rememberedWrite(call: PreparedCall): RememberedWrite | undefined {
  const { account, caller, database, requestId, visit } = call;
  if (!requestId) return undefined;
  const row = database.one<{ events: string; fields: string | null }>(
    "SELECT events, fields FROM request WHERE account = ? AND caller = ? AND request_id = ?",
    account.id,
    caller,
    requestId,
  );
  if (!row) return undefined;
  const inside = visit && new Inside(database, [visit.collection.folder]);
  const fields = JSON.parse(row.fields ?? "{}", (_key, value: AddedItem | null) =>
    value?.added ? addedRecord(call, value, inside) : value,
  );
  return { events: JSON.parse(row.events), fields };
}

/**
 * The record of an item when it was added or, if the log no longer contains that, its current record, if the caller may
 * see it
 */
function addedRecord(
  { account, database }: PreparedCall,
  { added, sync_id }: AddedItem,
  inside: Inside | undefined,
): Partial<StackRecord> {
  const event = database.one<{ record: string }>(
    "SELECT json_extract(body, '$.stack') AS record FROM event WHERE sync_id = ? AND account = ?",
    sync_id,
    account.id,
  );
  const mayBeSeen = !inside || inside.has(added);
  const row =
    event ??
    (mayBeSeen &&
      database.one<{ record: string }>(
        "SELECT record FROM stack WHERE stack_id = ? AND account = ?",
        added,
        account.id,
      ));
  // If the item was deleted, the page only has to know that it was saved.
  return { ...(row ? JSON.parse(row.record) : { stack_id: added }), sync_id };
}
