/**
 * What every write to an account has in common: one transaction, its events, and an answer that is the same however often
 * the request comes.
 */
import type { NewEvent, WriteAnswer } from "../../shared/protocol/index.ts";
import type { Account } from "../access/index.ts";
import { type AccountCall, Refusal } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { dropOldEvents, eventIdsIn, type Inside, logEvent, logForCollections } from "../log/index.ts";
import { type Asked, rememberedWrite, rememberWrite } from "./remembered-writes.ts";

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
 * Refuses a change of items, and of what belongs to them, while their account is on its way to or from encryption: the conversion
 * would write over it. What tells the account's log of an item is asked already.
 */
export function refuseWhileConverting({ converting }: Account): void {
  if (!converting) return;
  const error = "[[The encryption of this account is changing. Nothing else can be saved until that is done. =enc2w8]]";
  throw new Refusal({ error, code: "encryption_changed" });
}

/** Begins a change of an account within a transaction. `onEvent` gets each event that it causes, with its `sync_id`. */
export function beginChange(
  database: Database,
  account: Account,
  now: number,
  onEvent: (event: NewEvent, id: number) => void = () => {},
): Change {
  // Before, and not after: whoever makes the change gets all of its own events.
  dropOldEvents(database, account.id);
  const insides = new Map<number, Inside>();
  return {
    database,
    account,
    now,
    log(event) {
      if (event.table === "stack") refuseWhileConverting(account);
      const id = logEvent(database, account.id, event);
      logForCollections(database, account.id, event, id, insides);
      onEvent(event, id);
      return id;
    },
  };
}

/**
 * Runs a write to the account that a call concerns, and answers the ids of its events and the fields that `work` returns.
 * When `work` throws, nothing has happened.
 */
export function write<Fields extends object>(
  call: AccountCall,
  work: (change: Change) => Fields,
): WriteAnswer & Fields {
  const { database, now } = call;
  return database.transaction(() => {
    // Others may have written since the call began: its first try, too.
    const { account } = call.enterAgain();
    const earlier = repeatedAnswer(call);
    if (earlier) return earlier as WriteAnswer & Fields;
    const events: number[] = [];
    const added = new Set<number>();
    const change = beginChange(database, account, now, (event, id) => {
      events.push(id);
      if (event.event_action === "add" && event.table === "stack") added.add(Number(event.stack_id));
    });
    const fields = work(change);
    rememberWrite(call, { events, fields }, added);
    return answerOf(call, events, fields);
  });
}

/** The answer to a write that has been done before, under the name that the request has; otherwise nothing. */
export function repeatedAnswer(call: Asked): WriteAnswer | undefined {
  const earlier = rememberedWrite(call);
  return earlier && answerOf(call, earlier.events, earlier.fields);
}

function answerOf<Fields extends object>(
  { database, log }: Asked,
  events: readonly number[],
  fields: Fields,
): WriteAnswer & Fields {
  const ids = eventIdsIn(database, log, events);
  // Of a single item that was added, the fields have the id in its account's log.
  const { sync_id: _, ...own } = fields as Fields & { sync_id?: number };
  return {
    success: "true",
    ...(own as Fields),
    ...(ids.length === 1 && { sync_id: ids[0] }),
    ...(ids.length > 1 && { sync_ids: [...ids] }),
  };
}
