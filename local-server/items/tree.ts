/**
 * The bookmark trees in the database. Every change of an item goes through here: it keeps siblings at places 1 to n,
 * checks what it stores, and puts the events into the account's log from which other windows repeat the change.
 */
import {
  assertDestination,
  FOLDER,
  LINK,
  placeBeside,
  QUICK_BAR_ID,
  ROOT_ID,
  type StackKind,
  type StackRecord,
  TEXT_DOCUMENT,
} from "../../shared/bookmarks/index.ts";
import type { EditableField } from "../../shared/protocol/index.ts";
import { dropLostCollections, sharesEvent } from "../access/index.ts";
import { Refusal } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import type { Change } from "../write/index.ts";
import { forgetLostOrigins } from "./quick-bar-origins.ts";
import { requireStorable } from "./storable.ts";

/** What an item is made of; the rest follows. */
export type ItemFields = Pick<
  StackRecord,
  "is_url" | "nickname" | "value" | "description" | "tags" | "notes" | "icon"
> & {
  ete_index: number;
} & Partial<Pick<StackRecord, "keywords" | "wordcloud">>;

const DATA_TYPES = ["folder", "link", "document"] as const satisfies Record<StackKind, string>;
const END = Number.MAX_SAFE_INTEGER;
/** So many items are copied at once, and so many bytes: either takes two seconds, in which nobody else is served. */
const MOST_COPIED = 20_000;
const MOST_BYTES_COPIED = 200 * 1024 * 1024;

/** What a copy has of its original, as both are stored. */
const COPIED = `is_url, nickname, value, description, tags, notes, title, keywords, wordcloud, icon, phone, email, links,
  ete_index, parse_date, titled`;

/** An item of the account, or nothing. */
export function findItem(database: Database, account: number, id: number): StackRecord | undefined {
  const row = database.one<{ record: string }>(
    "SELECT record FROM stack WHERE stack_id = ? AND account = ?",
    id,
    account,
  );
  return row && (JSON.parse(row.record) as StackRecord);
}

/** An item of the account. Refuses the request when there is none, and so for items of others. */
export function requireItem({ database, account }: Pick<Change, "database" | "account">, id: number): StackRecord {
  const item = findItem(database, account.id, id);
  if (!item) throw unknownItem();
  return item;
}

export function unknownItem(): Refusal {
  return new Refusal({ error: "[[This item no longer exists. =itm9x2]]", code: "unknown_item" });
}

/** Adds an item to a folder at a place, or at the end. Answers it with the `sync_id` of its event. */
export function insertItem(change: Change, parentId: number, place: number | "end", fields: ItemFields): StackRecord {
  const { database, account, now, log } = change;
  requireStorable(fields, fields);
  requireDestination(change, { stack_id: 0, is_url: fields.is_url }, parentId);
  const order = placeBeside(countChildren(change, parentId), place);
  shift(change, parentId, order, END, 1);
  const { id } = database.run(
    `INSERT INTO stack (account, parent_id, order_id, is_url, nickname, value, description, tags, notes, icon,
       keywords, wordcloud, ete_index, web_data_id, created)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    account.id,
    parentId,
    order,
    fields.is_url,
    fields.nickname,
    fields.value,
    fields.description,
    fields.tags,
    fields.notes,
    fields.icon,
    fields.keywords ?? "",
    fields.wordcloud ?? "",
    fields.ete_index,
    // What is sealed can't be looked up.
    fields.is_url === LINK && !fields.ete_index ? 1 : 0,
    createdAt(now),
  );
  const item = requireItem(change, id);
  return { ...item, sync_id: logAdd(log, item) };
}

function createdAt(now: number): string {
  return new Date(now).toISOString().slice(0, 19).replace("T", " ");
}

/** Logs a new item; answers the event's `sync_id`. */
function logAdd(log: Change["log"], item: StackRecord): number {
  const { is_url, order_id: value, parent_id, stack_id } = item;
  const data_type = DATA_TYPES[is_url];
  return log({
    event_action: "add",
    table: "stack",
    data_type,
    key: "order_id",
    value,
    stack_id,
    parent_id,
    stack: item,
  });
}

function tooLarge(): Refusal {
  return new Refusal({ error: "[[This is too large. =tlg4b6]]", code: "too_large" });
}

/** An item that is to be copied, wherever it lies. */
export type Original = Pick<StackRecord, "stack_id" | "is_url"> & { account: number };

/** Copies what others keep of an item, such as the text of a document. */
export type CopyAttached = (database: Database, original: number, copy: number) => void;

/**
 * Copies items with everything below them into a folder, where they stand one after the other from a place on. Answers them with
 * the `sync_id`s of their events, then what lies below them, each folder before its contents.
 */
export function copyItems(
  change: Change,
  originals: readonly Original[],
  parentId: number,
  place: number,
  copyDocument: CopyAttached,
): StackRecord[] {
  const { database, account, now, log } = change;
  for (const { is_url } of originals) requireDestination(change, { stack_id: 0, is_url }, parentId);
  // All is known before the first copy is there: a folder may go into itself.
  const first = placeBeside(countChildren(change, parentId), place);
  const all: (Original & { place: number; folder?: number })[] = originals.map((original, index) => ({
    ...original,
    place: first + index,
  }));
  // The list grows while it is walked.
  for (const [folder, item] of all.entries()) {
    if (all.length > MOST_COPIED) throw tooLarge();
    if (item.is_url !== FOLDER) continue;
    const below = database.all<Original>(
      "SELECT stack_id, is_url, account FROM stack WHERE account = ? AND parent_id = ? ORDER BY order_id",
      item.account,
      item.stack_id,
    );
    for (const [index, original] of below.entries()) all.push({ ...original, place: index + 1, folder });
  }

  shift(change, parentId, first, END, originals.length);
  const copies: StackRecord[] = [];
  const most = database.size + MOST_BYTES_COPIED;
  for (const { folder, is_url, place: order, stack_id: original } of all) {
    if (database.size > most) throw tooLarge();
    const { id } = database.run(
      `INSERT INTO stack (account, parent_id, order_id, web_data_id, created, ${COPIED})
       SELECT ?, ?, ?, is_url = ${LINK} AND ete_index = 0, ?, ${COPIED} FROM stack WHERE stack_id = ?`,
      account.id,
      folder === undefined ? parentId : copies[folder]!.stack_id,
      order,
      createdAt(now),
      original,
    );
    if (is_url === TEXT_DOCUMENT) copyDocument(database, original, id);
    const item = requireItem(change, id);
    copies.push({ ...item, sync_id: logAdd(log, item) });
  }
  return copies;
}

/** Moves an item to a folder, where it takes the place that it is given among the others. */
export function moveItem(change: Change, item: StackRecord, parentId: number, place: number | "end"): void {
  const { stack_id: id, parent_id: oldParent, order_id: oldOrder } = item;
  requireDestination(change, item, parentId);
  const stays = parentId === oldParent;
  const order = placeBeside(countChildren(change, parentId) - (stays ? 1 : 0), place);
  if (stays && order === oldOrder) return;

  if (!stays) {
    shift(change, oldParent, oldOrder + 1, END, -1);
    shift(change, parentId, order, END, 1);
  } else if (order > oldOrder) shift(change, parentId, oldOrder + 1, order, -1);
  else shift(change, parentId, order, oldOrder - 1, 1);
  change.database.run("UPDATE stack SET parent_id = ?, order_id = ? WHERE stack_id = ?", parentId, order, id);

  const event = { event_action: "move", table: "stack", data_type: DATA_TYPES[item.is_url], stack_id: id } as const;
  if (!stays) change.log({ ...event, key: "parent_id", value: parentId, parent_id: oldParent });
  change.log({ ...event, key: "order_id", value: order, parent_id: parentId });
}

/**
 * Moves items to a folder, where they stand one after the other, the first at the given place as soon as all have arrived. Those
 * that have gone are left out.
 */
export function moveItems(change: Change, ids: readonly number[], parentId: number, place: number): void {
  const { account, database, log } = change;
  const found = database.all<Pick<StackRecord, "stack_id" | "parent_id" | "is_url">>(
    `SELECT stack_id, parent_id, is_url FROM json_each(?) AS wanted
     CROSS JOIN stack ON stack_id = wanted.value AND account = ? ORDER BY wanted.key`,
    JSON.stringify([...new Set(ids)]),
    account.id,
  );
  if (!found.length) throw unknownItem();
  const kinds = new Map(found.map((item) => [item.is_url, item]));
  // Where one link may go, all of them may; a folder, unless the way there leads through it.
  const way = new Set<number>();
  for (const item of kinds.values()) requireDestination(change, item, parentId, way);
  if (found.some(({ stack_id }) => way.has(stack_id))) throw wrongDestination();

  const siblings = childrenOf(change, parentId);
  const moving = new Set(found.map(({ stack_id }) => stack_id));
  const staying = siblings.filter((id) => !moving.has(id));
  const first = placeBeside(staying.length, place) - 1;
  // Each goes directly before it, so that in the end all of them do.
  const next = staying[first];
  const end = next === undefined ? siblings.length : siblings.indexOf(next);
  const here = new Set(siblings);
  /** Those that still stand before it. */
  const ahead = new Set(siblings.slice(0, end).filter((id) => moving.has(id)));
  const left = new Set<number>();
  for (const [index, { is_url, parent_id: oldParent, stack_id: id }] of found.entries()) {
    ahead.delete(id);
    // Only the first can stand there already: each further one goes behind it.
    if (!index && siblings[end - 1] === id) continue;
    const event = { event_action: "move", table: "stack", data_type: DATA_TYPES[is_url], stack_id: id } as const;
    if (!here.has(id)) {
      database.run("UPDATE stack SET parent_id = ? WHERE stack_id = ?", parentId, id);
      left.add(oldParent);
      log({ ...event, key: "parent_id", value: parentId, parent_id: oldParent });
    }
    log({ ...event, key: "order_id", value: first + index + ahead.size + 1, parent_id: parentId });
  }
  savePlaces(database, [...staying.slice(0, first), ...moving, ...staying.slice(first)]);
  for (const folder of left) closeGaps(change, folder);
}

/** Removes items with everything below them. Answers those of the ids that there were. */
export function removeItems(change: Change, ids: readonly number[]): number[] {
  const { database, account } = change;
  const present = ids.filter((id) => findItem(database, account.id, id));
  const folders = new Set<number>();
  for (const id of present) {
    const item = findItem(database, account.id, id);
    // It has gone with its folder.
    if (!item) continue;
    database.run(
      `WITH RECURSIVE removed (id) AS (
         VALUES (?) UNION ALL SELECT stack_id FROM removed CROSS JOIN stack ON account = ? AND parent_id = id
       )
       DELETE FROM stack WHERE stack_id IN (SELECT id FROM removed)`,
      id,
      account.id,
    );
    folders.add(item.parent_id);
    const data_type = DATA_TYPES[item.is_url];
    change.log({ event_action: "remove", table: "stack", data_type, stack_id: id, parent_id: item.parent_id });
  }
  // Once for each folder, as above.
  for (const folder of folders) closeGaps(change, folder);
  forgetLostOrigins(change);
  if (dropLostCollections(database, account.id)) change.log(sharesEvent(database, account.id));
  return present;
}

/** Removes all items of the account. Answers those that stood at the top. */
export function removeEverything(change: Change): number[] {
  const top = change.database.all<{ stack_id: number }>(
    "SELECT stack_id FROM stack WHERE account = ? AND parent_id IN (?, ?) ORDER BY parent_id, order_id",
    change.account.id,
    ROOT_ID,
    QUICK_BAR_ID,
  );
  return removeItems(
    change,
    top.map(({ stack_id }) => stack_id),
  );
}

/** Gives the items of a folder the places 1 to n again. */
function closeGaps({ account, database }: Change, folder: number): void {
  database.run(
    `UPDATE stack SET order_id = place
     FROM (
       SELECT stack_id AS id, row_number() OVER (ORDER BY order_id) AS place
       FROM stack WHERE account = ? AND parent_id = ?
     )
     WHERE stack_id = id AND order_id <> place`,
    account.id,
    folder,
  );
}

/** Gives items of one folder new places, one after the other. */
export function reorderItems(change: Change, places: readonly { id: number; order: number }[]): void {
  const { parent_id } = requireItem(change, places[0]?.id ?? 0);
  // From the front to the back: those before the next place, and those behind it.
  const placed = new Set<number>();
  const others = new Set(childrenOf(change, parent_id));
  const last = others.size;
  const following = others.values();
  for (const { id, order } of places.toSorted((one, other) => one.order - other.order)) {
    if (!placed.delete(id) && !others.delete(id)) {
      const error = "[[The folder has changed meanwhile. Please sort it again. =srt5k8]]";
      throw new Refusal({ error, code: "unknown_item" });
    }
    const place = Math.max(placeBeside(last - 1, order), placed.size + 1);
    while (placed.size < place - 1) {
      const other = following.next().value!;
      others.delete(other);
      placed.add(other);
    }
    placed.add(id);
    change.log({
      event_action: "move",
      table: "stack",
      key: "order_id",
      value: place,
      stack_id: id,
      parent_id,
    });
  }
  savePlaces(change.database, [...placed, ...others]);
}

/** The ids of a folder's items in their order. */
function childrenOf({ account, database }: Change, folder: number): number[] {
  return database
    .all<{ stack_id: number }>(
      "SELECT stack_id FROM stack WHERE account = ? AND parent_id = ? ORDER BY order_id",
      account.id,
      folder,
    )
    .map(({ stack_id }) => stack_id);
}

/** Has a folder's items stand in this order. All at once: there may be thousands. */
function savePlaces(database: Database, ids: readonly number[]): void {
  database.run(
    "UPDATE stack SET order_id = place.key + 1 FROM json_each(?) AS place WHERE stack_id = place.value AND order_id <> place.key + 1",
    JSON.stringify(ids),
  );
}

type ChangingField = EditableField | "icon" | "web_data_id" | "ete_index";

/** Writes fields of an item. Those that hold the value already cause no event. */
export function editItem(
  change: Change,
  item: StackRecord,
  fields: { readonly [Field in ChangingField]?: StackRecord[Field] },
): void {
  requireStorable(fields, { ...item, ...fields });
  for (const [field, value] of Object.entries(fields) as [ChangingField, string | number][]) {
    if (item[field] === value) continue;
    change.database.run(`UPDATE stack SET ${field} = ? WHERE stack_id = ?`, value, item.stack_id);
    change.log({
      event_action: "edit",
      table: "stack",
      data_type: DATA_TYPES[item.is_url],
      key: field,
      value,
      stack_id: item.stack_id,
      parent_id: item.parent_id,
    });
  }
}

function wrongDestination(): Refusal {
  return new Refusal({ error: "[[This item cannot be moved there. =mvn8d1]]", code: "wrong_destination" });
}

/** `way` gets the folders through which the way leads there. */
function requireDestination(
  { database, account }: Change,
  item: Pick<StackRecord, "stack_id" | "is_url">,
  parentId: number,
  way = new Set<number>(),
): void {
  const parentOfFolder = (id: number) => {
    way.add(id);
    return database.one<{ parent_id: number }>(
      "SELECT parent_id FROM stack WHERE stack_id = ? AND account = ? AND is_url = ?",
      id,
      account.id,
      FOLDER,
    )?.parent_id;
  };
  if (parentId !== ROOT_ID && parentId !== QUICK_BAR_ID && parentOfFolder(parentId) === undefined) {
    throw new Refusal({ error: "[[This folder no longer exists. =fld3w6]]", code: "unknown_item" });
  }
  // What is new has nothing below it that it could end up in.
  if (!item.stack_id && parentId !== QUICK_BAR_ID) return;
  try {
    assertDestination(item, parentId, parentOfFolder);
  } catch {
    throw wrongDestination();
  }
}

/** Siblings stand at 1 to n, so the last place is their number. */
function countChildren({ database, account }: Change, parentId: number): number {
  const row = database.one<{ last: number | null }>(
    "SELECT max(order_id) AS last FROM stack WHERE account = ? AND parent_id = ?",
    account.id,
    parentId,
  );
  return row?.last ?? 0;
}

/** Moves the siblings at the places `from` to `to` by so many places. */
function shift({ database, account }: Change, parentId: number, from: number, to: number, by: number): void {
  database.run(
    "UPDATE stack SET order_id = order_id + ? WHERE account = ? AND parent_id = ? AND order_id BETWEEN ? AND ?",
    by,
    account.id,
    parentId,
    from,
    to,
  );
}
