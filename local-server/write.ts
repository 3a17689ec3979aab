/** What every write to an account has in common: one transaction, its events, and an answer that brings them along. */
import type { NewEvent, WriteAnswer } from "../shared/protocol/index.ts";
import { type Account, requireAccount } from "./accounts.ts";
import type { Call } from "./call.ts";
import { logForCollections } from "./collection-log.ts";
import type { Database } from "./database.ts";
import { eventsAfter, logEvent } from "./event-log.ts";

/** One write under way. */
export interface Change {
  readonly database: Database;
  readonly account: Account;
  /** In milliseconds. */
  readonly now: number;
  /** Adds an event to the account's log and answers its `sync_id`. */
  log(event: NewEvent): number;
}

/**
 * Runs a write to the account whose endpoint was posted to, and answers it: every event after the posted cursor, the
 * ids of its own ones, and the fields that `work` returns. When `work` throws, nothing has happened.
 */
export function write<Fields extends object>(
  call: Call,
  post: { readonly sync?: string },
  work: (change: Change) => Fields,
): WriteAnswer & Fields {
  const { database, now } = call;
  return database.transaction(() => {
    const account = requireAccount(call);
    const own: number[] = [];
    const log = (event: NewEvent) => {
      const id = logEvent(database, account.id, event);
      logForCollections(database, account.id, event, id);
      own.push(id);
      return id;
    };
    const fields = work({ database, account, now, log });
    return {
      success: "true" as const,
      ...(post.sync && { updateSync: eventsAfter(database, account.id, Number(post.sync) || 0) }),
      ...(own.length === 1 && { sync_id: own[0] }),
      ...(own.length > 1 && { sync_ids: own }),
      ...fields,
    };
  });
}
