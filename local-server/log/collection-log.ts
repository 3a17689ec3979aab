/**
 * The log of each public collection. The account's own log contains every change, including private ones, so visitors
 * follow this log instead; its numbers have no gaps either. It stores no texts, because visitors may no longer read
 * items that were deleted or moved out of the collection, not even in older events.
 */
import type { StackRecord } from "../../shared/bookmarks/index.ts";
import { EDITABLE_FIELDS, type NewEvent } from "../../shared/protocol/index.ts";
import type { Database, View } from "../database/index.ts";
import { type Log, lastSeq } from "./event-log.ts";

/** The fields with texts of users and pages. All others only describe what has happened. */
const TEXT_FIELDS = [...EDITABLE_FIELDS, "icon"] as const;
type TextField = (typeof TEXT_FIELDS)[number];

function isTextField(key: string): key is TextField {
  return TEXT_FIELDS.some((field) => field === key);
}

/** What visitors learn about items. All other events are private, such as settings and reminders. */
const PUBLIC_ACTIONS: ReadonlySet<string> = new Set(["add", "edit", "move", "remove"]);

/** An event with its texts replaced */
function withTexts(event: NewEvent, textOf: (field: TextField) => string): NewEvent {
  if (event.table !== "stack") return event;
  if (event.event_action === "edit" && isTextField(event.key)) return { ...event, value: textOf(event.key) };
  if (event.event_action !== "add" || !event.stack) return event;
  const texts = Object.fromEntries(TEXT_FIELDS.map((field) => [field, textOf(field)]));
  return { ...event, stack: { ...event.stack, ...texts } };
}

/**
 * Determines which items are inside given folders, at any depth. The root contains every folder, but not the quick bar.
 * Results are remembered, because there may be thousands of items in thousands of nested folders.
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

  /** Whether an item is inside, or one of the folders themselves */
  has(id: number): boolean {
    const way: number[] = [];
    let at: number | undefined = id;
    while (at !== undefined && !this.#known.has(at)) {
      way.push(at);
      // Until this is known. It also prevents an endless loop in a damaged tree.
      this.#known.set(at, false);
      at = this.#view.one<{ parent_id: number }>("SELECT parent_id FROM stack WHERE stack_id = ?", at)?.parent_id;
    }
    const isInside = at !== undefined && this.#known.get(at)!;
    if (isInside) for (const passed of way) this.#known.set(passed, true);
    return isInside;
  }

  /** Forgets all results after a folder has moved, except those of its old and new parent, which stay the same. */
  forgetAllBut(from: number, to: number): void {
    const kept = [from, to].map((id) => [id, this.has(id)] as const);
    this.#known = this.#begin();
    for (const [id, isInside] of kept) this.#known.set(id, isInside);
  }
}

/**
 * Adds the current texts of items to the events of a collection. Items that were deleted or moved outside get empty
 * texts.
 */
export class CurrentTexts {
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
    return withTexts(event, (field) => record[field] ?? "");
  }
}

/** The events in a log that correspond to these events of the account's own log */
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
 * Repeats an event of an account in the logs of its collections, after the change and within its transaction. `cause`
 * is the event's `sync_id`. All events of one change share `insides`, by collection.
 */
export function logForCollections(
  database: Database,
  account: number,
  event: NewEvent,
  cause: number,
  insides: Map<number, Inside>,
): void {
  if (event.table !== "stack" || !PUBLIC_ACTIONS.has(event.event_action)) return;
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
        JSON.stringify(withTexts(body, () => "")),
      );
    const inside = insides.get(id) ?? new Inside(database, [folder]);
    insides.set(id, inside);
    const [from, to] = [Number(event.parent_id), Number(event.value)];
    const wasInside = inside.has(from);
    if (event.event_action !== "move" || event.key !== "parent_id") {
      if (wasInside) log(event);
      continue;
    }
    // Visitors don't know items outside. An item that is moved in is new to them, and one that is moved out was
    // deleted.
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
 * An item with everything below it, parents first, siblings in order. The cross join follows the folders; a plain join
 * would read the whole account for each of them.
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
