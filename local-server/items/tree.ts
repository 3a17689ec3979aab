/**
 * The bookmark trees in the database. All changes of items go through this file: it numbers siblings from 1 to n,
 * checks what is stored, and logs the events from which other windows repeat a change.
 */
import {
  assertDestination,
  clampPlace,
  FOLDER,
  LINK,
  QUICK_BAR_ID,
  ROOT_ID,
  type StackKind,
  type StackRecord,
  TEXT_DOCUMENT,
} from "../../shared/bookmarks/index.ts";
import { EDITABLE_FIELDS, type EditableField } from "../../shared/protocol/index.ts";
import { deleteOrphanedCollections, sharesEvent } from "../access/index.ts";
import { Refusal } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import type { Change } from "../write/index.ts";
import { deleteOrphanedOrigins } from "./quick-bar-origins.ts";
import { requireStorable } from "./storable.ts";

/** The fields that define an item; all others follow from them. */
export type ItemFields = Pick<
  StackRecord,
  "is_url" | "nickname" | "value" | "description" | "tags" | "notes" | "icon"
> & {
  ete_index: number;
} & Partial<Pick<StackRecord, "keywords" | "wordcloud">>;

const DATA_TYPES = ["folder", "link", "document"] as const satisfies Record<StackKind, string>;
const END = Number.MAX_SAFE_INTEGER;
/** Limits for one copy. Each takes about two seconds, during which no other request is served. */
const MAX_COPIED = 20_000;
const MAX_BYTES_COPIED = 200 * 1024 * 1024;

/** The columns that a copy shares with its original */
const COPIED = ["is_url", ...EDITABLE_FIELDS, "icon", "ete_index", "parse_date", "titled"];

/** An item of the account, or undefined */
export function findItem(database: Database, account: number, id: number): StackRecord | undefined {
  const row = database.one<{ record: string }>(
    "SELECT record FROM stack WHERE stack_id = ? AND account = ?",
    id,
    account,
  );
  return row && (JSON.parse(row.record) as StackRecord);
}

/** An item of the account. Refuses the request if it doesn't exist or belongs to another account. */
export function requireItem({ database, account }: Pick<Change, "database" | "account">, id: number): StackRecord {
  const item = findItem(database, account.id, id);
  if (!item) throw unknownItem();
  return item;
}

export function unknownItem(): Refusal {
  return new Refusal({ error: "[[This item no longer exists. =itm9x2]]", code: "unknown_item" });
}

/** Adds an item to a folder, at a position or at the end. Returns it with the `sync_id` of its event. */
export function insertItem(change: Change, parentId: number, place: number | "end", fields: ItemFields): StackRecord {
  const { database, account, now, log } = change;
  requireStorable(fields, fields);
  requireDestination(change, { stack_id: 0, is_url: fields.is_url }, parentId);
  const order = clampPlace(countChildren(change, parentId), place);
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
    // The server can't look up the web page of an encrypted address.
    fields.is_url === LINK && !fields.ete_index ? 1 : 0,
    createdAt(now),
  );
  const item = requireItem(change, id);
  return { ...item, sync_id: logAdd(log, item) };
}

function createdAt(now: number): string {
  return new Date(now).toISOString().slice(0, 19).replace("T", " ");
}

/** Logs a new item. Returns the `sync_id` of the event. */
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

/** An item to be copied, from any account */
export type Original = Pick<StackRecord, "stack_id" | "is_url"> & { account: number };

/** Copies additional data of an item, such as the text of a document. */
export type CopyAttached = (database: Database, original: number, copy: number) => void;

/**
 * Copies items, with everything below them, into a folder, one after the other from a position on. Returns the copies
 * with the `sync_id`s of their events, followed by everything below them, parents first.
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
  // Collect everything before the first copy is made, because a folder may be copied into itself.
  const first = clampPlace(countChildren(change, parentId), place);
  const all: (Original & { place: number; folder?: number })[] = originals.map((original, index) => ({
    ...original,
    place: first + index,
  }));
  // The list grows during the loop.
  for (const [folder, item] of all.entries()) {
    if (all.length > MAX_COPIED) throw tooLarge();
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
  const most = database.size + MAX_BYTES_COPIED;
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

/** Moves an item to a position in a folder. */
export function moveItem(change: Change, item: StackRecord, parentId: number, place: number | "end"): void {
  const { stack_id: id, parent_id: oldParent, order_id: oldOrder } = item;
  requireDestination(change, item, parentId);
  const stays = parentId === oldParent;
  const order = clampPlace(countChildren(change, parentId) - (stays ? 1 : 0), place);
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
 * Moves items to a folder, one after the other. `place` is the position of the first one when all of them have been
 * moved. Items that no longer exist are skipped.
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
  // Check the destination once for all links; a folder must not be moved into itself.
  const way = new Set<number>();
  for (const item of kinds.values()) requireDestination(change, item, parentId, way);
  if (found.some(({ stack_id }) => way.has(stack_id))) throw wrongDestination();

  const siblings = childrenOf(change, parentId);
  const moving = new Set(found.map(({ stack_id }) => stack_id));
  const staying = siblings.filter((id) => !moving.has(id));
  const first = clampPlace(staying.length, place) - 1;
  // Each item is inserted directly before this one, which results in the right order.
  const next = staying[first];
  const end = next === undefined ? siblings.length : siblings.indexOf(next);
  const here = new Set(siblings);
  /** The moved items that are still before it */
  const ahead = new Set(siblings.slice(0, end).filter((id) => moving.has(id)));
  const left = new Set<number>();
  for (const [index, { is_url, parent_id: oldParent, stack_id: id }] of found.entries()) {
    ahead.delete(id);
    // Only the first item can already be in the right place; each further one is inserted behind it.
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

/** Deletes items with everything below them. Returns the ids of those that existed. */
export function removeItems(change: Change, ids: readonly number[]): number[] {
  const { database, account } = change;
  const present = ids.filter((id) => findItem(database, account.id, id));
  const folders = new Set<number>();
  for (const id of present) {
    const item = findItem(database, account.id, id);
    // It was already deleted with its folder.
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
  // Once per folder, as above
  for (const folder of folders) closeGaps(change, folder);
  deleteOrphanedOrigins(change);
  if (deleteOrphanedCollections(database, account.id)) change.log(sharesEvent(database, account.id));
  return present;
}

/** Deletes all items of the account. Returns the ids of those at the top level. */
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

/** Numbers the items of a folder from 1 to n again. */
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

/** Moves items of one folder to new positions, one after the other. */
export function reorderItems(change: Change, places: readonly { id: number; order: number }[]): void {
  const { parent_id } = requireItem(change, places[0]?.id ?? 0);
  // From the first position to the last: the items before the next position, and those after it
  const placed = new Set<number>();
  const others = new Set(childrenOf(change, parent_id));
  const last = others.size;
  const following = others.values();
  for (const { id, order } of places.toSorted((one, other) => one.order - other.order)) {
    if (!placed.delete(id) && !others.delete(id)) {
      const error = "[[The folder has changed in the meantime. Please sort it again. =srt5k8]]";
      throw new Refusal({ error, code: "unknown_item" });
    }
    const place = Math.max(clampPlace(last - 1, order), placed.size + 1);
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

/** The ids of a folder's items, in order */
function childrenOf({ account, database }: Change, folder: number): number[] {
  return database
    .all<{ stack_id: number }>(
      "SELECT stack_id FROM stack WHERE account = ? AND parent_id = ? ORDER BY order_id",
      account.id,
      folder,
    )
    .map(({ stack_id }) => stack_id);
}

/** Stores the order of a folder's items in one statement, because there may be thousands. */
function savePlaces(database: Database, ids: readonly number[]): void {
  database.run(
    "UPDATE stack SET order_id = place.key + 1 FROM json_each(?) AS place WHERE stack_id = place.value AND order_id <> place.key + 1",
    JSON.stringify(ids),
  );
}

type ChangingField = EditableField | "icon" | "web_data_id" | "ete_index";

/** Changes fields of an item. Fields that already have the value cause no event. */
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

/** `way` collects the folders above the destination. */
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
  // A new item has nothing below it, so it can't end up inside itself.
  if (!item.stack_id && parentId !== QUICK_BAR_ID) return;
  try {
    assertDestination(item, parentId, parentOfFolder);
  } catch {
    throw wrongDestination();
  }
}

/** Siblings are numbered from 1 to n, so this is also the last position. */
function countChildren({ database, account }: Change, parentId: number): number {
  const row = database.one<{ last: number | null }>(
    "SELECT max(order_id) AS last FROM stack WHERE account = ? AND parent_id = ?",
    account.id,
    parentId,
  );
  return row?.last ?? 0;
}

/** Shifts the siblings at the positions `from` to `to`. */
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
