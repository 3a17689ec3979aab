/**
 * The log of each account's changes. Pages keep in step by asking for what follows the last event that they have seen,
 * so the numbers of an account's events have no gaps.
 */
import type { SyncEvent } from "../src/server/sync-event.ts";
import { requireAccount } from "./accounts.ts";
import type { Handlers } from "./call.ts";
import type { Database } from "./database.ts";

export type NewEvent = Omit<SyncEvent, "seq" | "sync_id">;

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

/** Every event after the one with the number `cursor`, in order. */
export function eventsAfter(database: Database, account: number, cursor: number): SyncEvent[] {
  return database
    .all<{ seq: number; sync_id: number; body: string }>(
      "SELECT seq, sync_id, body FROM event WHERE account = ? AND seq > ? ORDER BY seq",
      account,
      cursor,
    )
    .map(({ seq, sync_id, body }) => ({ seq, sync_id, ...(JSON.parse(body) as NewEvent) }));
}

export const eventProcedures = {
  sync(post, call) {
    const account = requireAccount(call);
    return { success: "true", updateSync: eventsAfter(call.database, account.id, Number(post.sync) || 0) };
  },
} satisfies Partial<Handlers>;
