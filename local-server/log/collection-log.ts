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

/**
 * Which items lie in one of some folders, at any depth. The root holds every folder, but not the quick bar. It remembers the ways up:
 * there may be thousands of items, thousands of folders deep.
 */
export class Inside {
  readonly #view: View;
  readonly #folders: readonly number[];
  #known: Map<number, boolean>;

  constructor(view: View, folders: readonly number[]) {
    this.#view = view;
    this.#folders = folders;
    this.#known = this.#begin();
  }

  #begin(): Map<number, boolean> {
    return new Map(this.#folders.map((id) => [id, true]));
  }

  /** Whether an item lies there; the folders themselves do, too. */
  has(id: number): boolean {
    const way: number[] = [];
    let at: number | undefined = id;
    while (at !== undefined && !this.#known.has(at)) {
      way.push(at);
      // Until the way is known; it ends even where a damaged tree leads in a circle.
      this.#known.set(at, false);
      at = this.#view.one<{ parent_id: number }>("SELECT parent_id FROM stack WHERE stack_id = ?", at)?.parent_id;
    }
    const isThere = at !== undefined && this.#known.get(at)!;
    if (isThere) for (const passed of way) this.#known.set(passed, true);
    return isThere;
  }

  /** Forgets the ways through a folder that has moved: those from these two it hasn't touched. */
  forgetAllBut(from: number, to: number): void {
    const kept = [from, to].map((id) => [id, this.has(id)] as const);
    this.#known = this.#begin();
    for (const [id, isThere] of kept) this.#known.set(id, isThere);
  }
}

/** Gives the events of a collection the words that its items have now. Those of items that have gone or lie outside stay empty. */
export class CurrentWords {
  readonly #view: View;
  readonly #account: number;
  readonly #inside: Inside;

  constructor(view: View, collection: number) {
    const { account, folder } = view.one<{ account: number; folder: number }>(
      "SELECT account, folder FROM collection WHERE id = ?",
      collection,
    )!;
    this.#view = view;
    this.#account = account;
    this.#inside = new Inside(view, [folder]);
  }

  putInto(event: NewEvent): NewEvent {
    const row = this.#view.one<{ parent_id: number; record: string }>(
      "SELECT parent_id, record FROM stack WHERE stack_id = ? AND account = ?",
      Number(event.stack_id),
      this.#account,
    );
    if (!row || !this.#inside.has(row.parent_id)) return event;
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
 * `sync_id`; all events of one change share `insides`, by the collections' ids.
 */
export function logForCollections(
  database: Database,
  account: number,
  event: NewEvent,
  cause: number,
  insides: Map<number, Inside>,
): void {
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
    const inside = insides.get(id) ?? new Inside(database, [folder]);
    insides.set(id, inside);
    const [from, to] = [Number(event.parent_id), Number(event.value)];
    const wasInside = inside.has(from);
    if (event.event_action !== "move" || event.key !== "parent_id") {
      if (wasInside) log(event);
      continue;
    }
    // Visitors have never seen what lies outside: what comes in is new to them, and what leaves is gone.
    const isNowInside = inside.has(to);
    if (wasInside !== isNowInside && data_type === "folder") inside.forgetAllBut(from, to);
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
