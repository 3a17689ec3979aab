/**
 * Writes that named themselves, with what was answered to them. An answer can get lost, and then the page sends its request
 * again: doing it twice would add an item a second time, or take back what another window has written since.
 */
import type { StackRecord } from "../../shared/bookmarks/index.ts";
import type { AccountCall } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { Inside } from "../log/index.ts";

/** How long most of them are kept, in milliseconds. */
export const WRITES_KEPT = 30 * 24 * 60 * 60 * 1000;

/** What is known of a call before its fields are read. */
export type Asked = Omit<AccountCall, "enterAgain">;

export interface RememberedWrite {
  /** The ids of its events in the account's log. */
  events: readonly number[];
  /** Of its answer. */
  fields: object;
}

/** Stands in stored answers for an item that the write has added: its words are kept once, where they can be changed. */
interface AddedItem {
  added: number;
  sync_id: number;
}

/**
 * Keeps a write, within its transaction, if it named itself. `added` has the ids of the items that it has added: such a write
 * is kept for good, for a page may repeat an add after months.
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
    added.size ? null : now + WRITES_KEPT,
  );
}

/**
 * Forgets what was answered to an account's writes, but not that they were done. An account that turns its encryption on has to
 * call this: answers hold texts in the clear, such as those of pages.
 */
export function forgetAnswers(database: Database, account: number): void {
  // Of adds only ids are kept.
  database.run("UPDATE request SET fields = NULL WHERE account = ? AND until IS NOT NULL", account);
}

/** The write that whoever asks has named so before. */
export function rememberedWrite(call: Asked): RememberedWrite | undefined {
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

/** The record of an item as it was added. Once the log has forgotten that, it is as it is now, if the caller may see it. */
function addedRecord(
  { account, database }: Asked,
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
  // Of one that has gone, the page only has to know that it was saved.
  return { ...(row ? JSON.parse(row.record) : { stack_id: added }), sync_id };
}
