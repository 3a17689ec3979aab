/** Runs writes to an account: in one transaction, with events, and with the same answer if the request is repeated. */
import type { NewEvent, WriteAnswer } from "../../shared/protocol/index.ts";
import type { Account } from "../access/index.ts";
import { type AccountCall, Refusal } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { dropOldEvents, eventIdsIn, type Inside, logEvent, logForCollections } from "../log/index.ts";
import { type PreparedCall, rememberedWrite, rememberWrite } from "./remembered-writes.ts";

/** A write in progress */
export interface Change {
  readonly database: Database;
  readonly account: Account;
  /** Unix time in milliseconds */
  readonly now: number;
  /** Adds an event to the account's log and returns its `sync_id`. */
  log(event: NewEvent): number;
}

/**
 * Refuses changes of items, and of data that belong to them, while the account's encryption is being changed, because
 * the conversion would overwrite them. Changes that log an event for an item are checked automatically.
 */
export function refuseWhileConverting({ converting }: Account): void {
  if (!converting) return;
  const error = "[[The encryption of this account is changing. Nothing else can be saved until that is done. =enc2w8]]";
  throw new Refusal({ error, code: "encryption_changed" });
}

/** Starts a change of an account within a transaction. `onEvent` is called for each event, with its `sync_id`. */
export function beginChange(
  database: Database,
  account: Account,
  now: number,
  onEvent: (event: NewEvent, id: number) => void = () => {},
): Change {
  // Do this first, so that the page receives all events of its own change.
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
 * Runs a write to the account of a call. Returns the ids of its events together with the fields that `work` returns. If
 * `work` throws, nothing changes.
 */
export function write<Fields extends object>(
  call: AccountCall,
  work: (change: Change) => Fields,
): WriteAnswer & Fields {
  const { database, now } = call;
  return database.transaction(() => {
    // The account may have changed since the call began, even by an earlier attempt of the same request.
    const { account } = call.recheckRights();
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

/** The answer to an earlier write with the same `request_id`, if there was one */
export function repeatedAnswer(call: PreparedCall): WriteAnswer | undefined {
  const earlier = rememberedWrite(call);
  return earlier && answerOf(call, earlier.events, earlier.fields);
}

function answerOf<Fields extends object>(
  { database, log }: PreparedCall,
  events: readonly number[],
  fields: Fields,
): WriteAnswer & Fields {
  const ids = eventIdsIn(database, log, events);
  // If a single item was added, these fields contain its id in the account's log.
  const { sync_id: _, ...own } = fields as Fields & { sync_id?: number };
  return {
    success: "true",
    ...(own as Fields),
    ...(ids.length === 1 && { sync_id: ids[0] }),
    ...(ids.length > 1 && { sync_ids: [...ids] }),
  };
}
