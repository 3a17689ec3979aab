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
} from "../../shared/bookmarks/index.ts";
import type { EditableField } from "../../shared/protocol/index.ts";
import { Refusal } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import type { Change } from "../write/index.ts";
import { requireStorable } from "./storable.ts";

/** What an item is made of; the rest follows. */
export type ItemFields = Pick<
  StackRecord,
  "is_url" | "nickname" | "value" | "description" | "tags" | "notes" | "icon"
> & {
  ete_index: number;
};

const DATA_TYPES = ["folder", "link", "document"] as const satisfies Record<StackKind, string>;
const END = Number.MAX_SAFE_INTEGER;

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
  if (!item) throw new Refusal({ error: "[[This item no longer exists. =itm9x2]]", code: "unknown_item" });
  return item;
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
       ete_index, web_data_id, created)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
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
    fields.ete_index,
    // What is sealed can't be looked up.
    fields.is_url === LINK && !fields.ete_index ? 1 : 0,
    new Date(now).toISOString().slice(0, 19).replace("T", " "),
  );
  const item = requireItem(change, id);
  const sync_id = log({
    event_action: "add",
    table: "stack",
    data_type: DATA_TYPES[item.is_url],
    key: "order_id",
    value: order,
    stack_id: id,
    parent_id: parentId,
    stack: item,
  });
  return { ...item, sync_id };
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
  // Once for each folder: somebody may have selected thousands.
  for (const folder of folders) {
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

/** Gives items of one folder new places, one after the other. */
export function reorderItems(change: Change, places: readonly { id: number; order: number }[]): void {
  const first = requireItem(change, places[0]?.id ?? 0);
  const { database, account } = change;
  const siblings = database
    .all<{ stack_id: number }>(
      "SELECT stack_id FROM stack WHERE account = ? AND parent_id = ? ORDER BY order_id",
      account.id,
      first.parent_id,
    )
    .map(({ stack_id }) => stack_id);
  const before = [...siblings];
  for (const { id, order } of places.toSorted((one, other) => one.order - other.order)) {
    const position = siblings.indexOf(id);
    if (position < 0) {
      const error = "[[The folder has changed meanwhile. Please sort it again. =srt5k8]]";
      throw new Refusal({ error, code: "unknown_item" });
    }
    siblings.splice(position, 1);
    const place = placeBeside(siblings.length, order);
    siblings.splice(place - 1, 0, id);
    change.log({
      event_action: "move",
      table: "stack",
      key: "order_id",
      value: place,
      stack_id: id,
      parent_id: first.parent_id,
    });
  }
  siblings.forEach((id, index) => {
    if (id !== before[index]) database.run("UPDATE stack SET order_id = ? WHERE stack_id = ?", index + 1, id);
  });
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

function requireDestination(
  { database, account }: Change,
  item: Pick<StackRecord, "stack_id" | "is_url">,
  parentId: number,
): void {
  const parentOfFolder = (id: number) =>
    database.one<{ parent_id: number }>(
      "SELECT parent_id FROM stack WHERE stack_id = ? AND account = ? AND is_url = ?",
      id,
      account.id,
      FOLDER,
    )?.parent_id;
  if (parentId !== ROOT_ID && parentId !== QUICK_BAR_ID && parentOfFolder(parentId) === undefined) {
    throw new Refusal({ error: "[[This folder no longer exists. =fld3w6]]", code: "unknown_item" });
  }
  try {
    assertDestination(item, parentId, parentOfFolder);
  } catch {
    throw new Refusal({ error: "[[This item cannot be moved there. =mvn8d1]]", code: "wrong_destination" });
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

/** Moves the siblings at the places `from` to `to` by one. */
function shift({ database, account }: Change, parentId: number, from: number, to: number, by: 1 | -1): void {
  database.run(
    "UPDATE stack SET order_id = order_id + ? WHERE account = ? AND parent_id = ? AND order_id BETWEEN ? AND ?",
    by,
    account.id,
    parentId,
    from,
    to,
  );
}
