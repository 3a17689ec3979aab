/**
 * What has changed in each public collection. The account's own log names every change, also of what its owner keeps to
 * themselves; visitors follow this one, whose numbers have no gaps either. It keeps no words: an item that was deleted or taken out
 * is no longer theirs to read, not even in what happened before.
 */
import type { StackRecord } from "../../shared/bookmarks/index.ts";
import { EDITABLE_FIELDS, type NewEvent } from "../../shared/protocol/index.ts";
import type { Database, View } from "../database/index.ts";
import { type Log, lastSeq } from "./event-log.ts";

/** What people and pages say in an item. Everything else only tells what happened. */
const WORDS = [...EDITABLE_FIELDS, "icon"] as const;
type Word = (typeof WORDS)[number];

function isWord(key: string): key is Word {
  return WORDS.some((word) => word === key);
}

/** An event with other words in it. */
function withWords(event: NewEvent, wordOf: (word: Word) => string): NewEvent {
  if (event.table !== "stack") return event;
  if (event.event_action === "edit" && isWord(event.key)) return { ...event, value: wordOf(event.key) };
  if (event.event_action !== "add" || !event.stack) return event;
  const words = Object.fromEntries(WORDS.map((word) => [word, wordOf(word)]));
  return { ...event, stack: { ...event.stack, ...words } };
}

/** Gives the events of a collection the words that its items have now. Those of items that have gone or lie outside stay empty. */
export class CurrentWords {
  readonly #view: View;
  readonly #collection: { account: number; folder: number };
  /** Whether folders lie in the collection. */
  readonly #folders = new Map<number, boolean>();

  constructor(view: View, collection: number) {
    this.#view = view;
    this.#collection = view.one("SELECT account, folder FROM collection WHERE id = ?", collection)!;
  }

  putInto(event: NewEvent): NewEvent {
    const { account, folder } = this.#collection;
    const row = this.#view.one<{ parent_id: number; record: string }>(
      "SELECT parent_id, record FROM stack WHERE stack_id = ? AND account = ?",
      Number(event.stack_id),
      account,
    );
    if (!row) return event;
    const isThere = this.#folders.get(row.parent_id) ?? isInside(this.#view, row.parent_id, folder);
    this.#folders.set(row.parent_id, isThere);
    if (!isThere) return event;
    const record = JSON.parse(row.record) as StackRecord;
    return withWords(event, (word) => record[word] ?? "");
  }
}

/** The ids in a log of the events that an account's own log has under these ids. */
export function eventIdsIn(database: Database, { id, of }: Log, causes: readonly number[]): readonly number[] {
  if (of === "account") return causes;
  return causes.flatMap((cause) =>
    database
      .all<{ sync_id: number }>(
        "SELECT sync_id FROM collection_event WHERE cause = ? AND collection = ? ORDER BY sync_id",
        cause,
        id,
      )
      .map(({ sync_id }) => sync_id),
  );
}

/**
 * Repeats an account's event for its collections, after the change and within its transaction. `cause` is the event's
 * `sync_id`.
 */
export function logForCollections(database: Database, account: number, event: NewEvent, cause: number): void {
  // Everything else is nobody's business: settings, and reminders too.
  if (event.table !== "stack" || event.event_action === "reminder") return;
  const collections = database.all<{ id: number; folder: number }>(
    "SELECT id, folder FROM collection WHERE account = ?",
    account,
  );
  const { data_type, stack_id } = event;
  for (const { id, folder } of collections) {
    const log = (body: NewEvent) =>
      database.run(
        "INSERT INTO collection_event (collection, seq, cause, body) VALUES (?, ?, ?, ?)",
        id,
        lastSeq(database, { of: "collection", id }) + 1,
        cause,
        JSON.stringify(withWords(body, () => "")),
      );
    const wasInside = isInside(database, Number(event.parent_id), folder);
    if (event.event_action !== "move" || event.key !== "parent_id") {
      if (wasInside) log(event);
      continue;
    }
    // Visitors have never seen what lies outside: what comes in is new to them, and what leaves is gone.
    const isNowInside = isInside(database, Number(event.value), folder);
    if (wasInside && isNowInside) log(event);
    else if (wasInside) {
      log({ event_action: "remove", table: "stack", data_type, stack_id, parent_id: event.parent_id });
    } else if (isNowInside) {
      for (const item of itemsFrom(database, account, Number(stack_id))) {
        log({
          event_action: "add",
          table: "stack",
          key: "order_id",
          value: item.order_id,
          stack_id: item.stack_id,
          parent_id: item.parent_id,
          stack: item,
        });
      }
    }
  }
}

/** Whether a folder is another one or lies below it. The root holds every folder, but not the quick bar. */
export function isInside(view: View, id: number, folder: number): boolean {
  if (id === folder) return true;
  return (
    view.one(
      `WITH RECURSIVE above (id) AS (
         VALUES (?) UNION SELECT parent_id FROM above JOIN stack ON stack_id = id
       )
       SELECT 1 FROM above WHERE id = ?`,
      id,
      folder,
    ) !== undefined
  );
}

/**
 * An item and everything below it, each folder before what it holds, siblings in their order. The cross join goes from
 * folder to folder; a plain one looks at the whole account for each of them.
 */
function itemsFrom(database: Database, account: number, id: number): StackRecord[] {
  return database
    .all<{ record: string }>(
      `WITH RECURSIVE below (id, depth) AS (
         VALUES (?, 0) UNION ALL SELECT stack_id, depth + 1 FROM below CROSS JOIN stack ON account = ? AND parent_id = id
       )
       SELECT record FROM below JOIN stack ON stack_id = id ORDER BY depth, parent_id, order_id`,
      id,
      account,
    )
    .map(({ record }) => JSON.parse(record) as StackRecord);
}
