/**
 * The rules by which items take their places in the bookmark tree: siblings stand at 1 to n, an item stands in one
 * folder, a folder never lies below itself. Everybody who changes a tree does it through these functions; the sync
 * engine, the lists and the account server share them, so they know neither the page nor the network.
 */
import {
  FOLDER,
  LINK,
  QUICK_BAR_ID,
  ROOT_ID,
  type StackChildren,
  type StackEntry,
  type StackMap,
  type StackRecord,
} from "./stack-record.ts";

/** A place among siblings, counted from 1. Without one a record goes to the place that its `order_id` says. */
export type TargetPlace = number | "end" | null | undefined;

/** Where an item stands, or stood before it was changed. */
export interface ItemPlace {
  stack_id?: number;
  parent_id?: number;
  order_id?: number;
}

/** An item and the folder under which the tree holds it. */
export interface LocatedItem {
  item: StackRecord;
  parentId: number;
}

type Writable<Map extends object> = { -readonly [Key in keyof Map]: Map[Key] };

/**
 * Walking through the keys of a folder with 10,000 items takes milliseconds, so a tree that changes has the same items
 * in lists beside it. They follow each change made here; places that others have written are seen at the next one.
 */
interface TreeIndex {
  /** Item id → parent id. */
  parents?: Map<number, number>;
  /** Parent id → the children in their order. */
  children: Map<number, StackRecord[]>;
}

const indexes = new WeakMap<StackMap, TreeIndex>();

function indexOf(tree: StackMap): TreeIndex {
  const index = indexes.get(tree) ?? { children: new Map() };
  indexes.set(tree, index);
  return index;
}

/** The tree that holds the given items, each under its `parent_id`. */
export function makeStackMap(records: Iterable<StackRecord>): StackMap {
  const tree: Writable<StackMap> = {};
  for (const record of records) childrenToWrite(tree, record.parent_id)[record.stack_id] = [record];
  return tree;
}

/** The items of a folder in ascending place. The list is the tree's own: it changes with the next change. */
export function childrenInOrder(tree: StackMap, parentId: number): readonly StackRecord[] {
  return inOrder(childList(tree, parentId));
}

/** Finds an item. The hint is the folder in which the caller expects it. */
export function locateStackItem(
  tree: StackMap,
  id: number | string,
  parentHint?: number | string | null,
): LocatedItem | null {
  const stackId = Number(id);
  const hint = Number(parentHint ?? Number.NaN);
  const hinted = tree[hint]?.[stackId]?.[0];
  if (hinted) return { item: hinted, parentId: hint };

  const index = indexOf(tree);
  index.parents ??= parentsIn(tree);
  const parentId = index.parents.get(stackId);
  const item = parentId === undefined ? undefined : tree[parentId]?.[stackId]?.[0];
  return item ? { item, parentId: parentId! } : null;
}

/** Throws when an item can't go into the destination without breaking the tree. */
export function assertMoveKeepsTree(
  tree: StackMap,
  record: Pick<StackRecord, "stack_id" | "is_url">,
  destination: number | string,
  /** The parents of folders that the server has announced and not yet sent. */
  deferredParents?: ReadonlyMap<number, number>,
): void {
  assertDestination(record, Number(destination), (id) => {
    const found = locateStackItem(tree, id);
    // The tree of a public collection begins in a folder of its owner's, which isn't in it.
    if (!found) return deferredParents?.get(id) ?? (tree[id] && !tree[ROOT_ID] ? ROOT_ID : undefined);
    return found.item.is_url === FOLDER ? found.parentId : undefined;
  });
}

/** The same rule for a tree kept elsewhere: `parentOfFolder` answers nothing for an id that names no folder. */
export function assertDestination(
  record: Pick<StackRecord, "stack_id" | "is_url">,
  destination: number,
  parentOfFolder: (id: number) => number | undefined,
): void {
  if (destination === QUICK_BAR_ID && record.is_url === LINK) return;
  const seen = new Set([record.stack_id]);
  for (let id = destination; id !== ROOT_ID; ) {
    const parent = id < 0 || seen.has(id) ? undefined : parentOfFolder(id);
    if (parent === undefined) throw new Error(`Item ${record.stack_id} can't be moved into ${destination}.`);
    seen.add(id);
    id = parent;
  }
}

/** The place that an item really takes beside so many siblings: whatever lies beyond the end is the end. */
export function placeBeside(siblings: number, wanted: number | "end"): number {
  const end = siblings + 1;
  // Not a number is no place either.
  return wanted !== "end" && wanted < end ? Math.max(Math.trunc(wanted), 1) : end;
}

/**
 * Puts a record into the folder that its `parent_id` names and answers its place. A record with the same id gives way
 * to it, wherever that one stands.
 */
export function insertItem(tree: StackMap, record: StackRecord, target?: TargetPlace): number {
  const old = locateStackItem(tree, record.stack_id, record.parent_id);
  if (old) takeOut(tree, old.parentId, old.item);
  return putIn(tree, record, target);
}

/**
 * Moves an item from its old place to the folder that the record's `parent_id` names and answers its new place. The
 * record may be the item itself, told already where it goes. Throws, with nothing changed, when the item isn't in the
 * folder where it is said to be.
 */
export function moveItem(tree: StackMap, oldPlace: ItemPlace, record: StackRecord, target?: TargetPlace): number {
  const { item, parentId } = requireItem(tree, oldPlace, record);
  takeOut(tree, parentId, item);
  return putIn(tree, record, target);
}

/** One of many moves. */
export interface ItemMove {
  item: StackRecord;
  parentId: number;
  place: number | "end";
}

/**
 * Moves items one after the other, as so many calls of `moveItem` would, but counts the places once, in the end. Answers the
 * folders in which something has changed.
 */
export function moveItems(tree: StackMap, moves: Iterable<ItemMove>): Set<number> {
  const lists = new Map<number, StackRecord[]>();
  const listIn = (folder: number) => {
    const list = lists.get(folder) ?? inOrder(childList(tree, folder));
    lists.set(folder, list);
    return list;
  };
  const changed = new Set<number>();
  try {
    for (const { item, parentId, place } of moves) {
      const found = locateStackItem(tree, item.stack_id, item.parent_id);
      if (!found) throw new Error(`Item ${item.stack_id} is in no folder.`);
      const { parentId: from } = found;
      const left = listIn(from);
      const position = left[item.order_id - 1] === item ? item.order_id - 1 : left.indexOf(item);
      const stays = from === parentId;
      if (!stays) childrenToWrite(tree, parentId);
      const siblings = stays ? left : listIn(parentId);
      const target = placeBeside(siblings.length - (stays ? 1 : 0), place) - 1;
      if (stays && position === target) continue;
      left.splice(position, 1);
      siblings.splice(target, 0, item);
      changed.add(from).add(parentId);
      if (stays) continue;
      delete (tree[from] as Writable<StackChildren>)[item.stack_id];
      childrenToWrite(tree, parentId)[item.stack_id] = [item];
      indexOf(tree).parents?.set(item.stack_id, parentId);
      item.parent_id = parentId;
    }
  } finally {
    for (const folder of changed) {
      const siblings = lists.get(folder)!;
      renumber(siblings);
      if (siblings.length) continue;
      delete (tree as Writable<StackMap>)[folder];
      indexOf(tree).children.delete(folder);
    }
  }
  return changed;
}

/** Removes an item with everything below it. Answers what has gone, the item first. Throws when it isn't there. */
export function removeItem(tree: StackMap, place: ItemPlace): StackRecord[] {
  const { item, parentId } = requireItem(tree, place);
  takeOut(tree, parentId, item);
  const { children, parents } = indexOf(tree);
  const removed = [item];
  // The list grows while it is walked: each folder adds its items.
  for (const { stack_id: id, is_url } of removed) {
    parents?.delete(id);
    const below = is_url === FOLDER && tree[id];
    if (!below) continue;
    delete (tree as Writable<StackMap>)[id];
    children.delete(id);
    for (const entry of Object.values(below)) removed.push(entry[0]);
  }
  return removed;
}

function requireItem(tree: StackMap, place: ItemPlace, record?: StackRecord): LocatedItem {
  const id = Number(place.stack_id ?? record?.stack_id);
  const parentId = Number(place.parent_id ?? record?.parent_id);
  const item = tree[parentId]?.[id]?.[0];
  if (!item) throw new Error(`Item ${id} isn't in folder ${parentId}.`);
  return { item, parentId };
}

function takeOut(tree: StackMap, parentId: number, item: StackRecord): void {
  const siblings = childList(tree, parentId);
  const position = siblings.indexOf(item);
  if (position >= 0) siblings.splice(position, 1);
  // Sorted only now, because the item may say already where it goes.
  renumber(inOrder(siblings));
  const index = indexOf(tree);
  index.parents?.delete(item.stack_id);
  delete (tree[parentId] as Writable<StackChildren>)[item.stack_id];
  if (siblings.length) return;
  delete (tree as Writable<StackMap>)[parentId];
  index.children.delete(parentId);
}

function putIn(tree: StackMap, record: StackRecord, target: TargetPlace): number {
  record.parent_id = Number(record.parent_id);
  const children = childrenToWrite(tree, record.parent_id);
  const siblings = inOrder(childList(tree, record.parent_id));
  siblings.splice(placeBeside(siblings.length, target ?? record.order_id) - 1, 0, record);
  renumber(siblings);
  children[record.stack_id] = [record];
  indexOf(tree).parents?.set(record.stack_id, record.parent_id);
  return record.order_id;
}

function childrenToWrite(tree: StackMap, parentId: number): Writable<StackChildren> {
  const parents = tree as Writable<StackMap>;
  parents[parentId] ??= {};
  return parents[parentId];
}

function childList(tree: StackMap, parentId: number): StackRecord[] {
  const folder = tree[parentId];
  if (!folder) return [];
  const { children } = indexOf(tree);
  const list = children.get(parentId) ?? Object.values<StackEntry>(folder).map((entry) => entry[0]);
  children.set(parentId, list);
  return list;
}

/** The list itself, sorted again when somebody has written other places. */
function inOrder(list: StackRecord[]): StackRecord[] {
  let last = Number.NEGATIVE_INFINITY;
  for (const { order_id: place } of list) {
    if (!(place >= last)) return list.sort((one, other) => one.order_id - other.order_id);
    last = place;
  }
  return list;
}

function renumber(siblings: StackRecord[]): void {
  siblings.forEach((record, index) => {
    record.order_id = index + 1;
  });
}

function parentsIn(tree: StackMap): Map<number, number> {
  const parents = new Map<number, number>();
  for (const parentId in tree) {
    for (const id in tree[parentId]) parents.set(Number(id), Number(parentId));
  }
  return parents;
}
