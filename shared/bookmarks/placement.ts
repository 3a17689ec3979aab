/**
 * The rules for the places of items in the bookmark tree: siblings are numbered from 1 to n, every item is in exactly
 * one folder, and a folder is never inside itself. The tree is only changed through these functions. The sync engine,
 * the lists and the account server share them, so they use neither the DOM nor the network.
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

/** A 1-based place among siblings. Without one, a record is put at the place in its `order_id`. */
export type TargetPlace = number | "end" | null | undefined;

/** The place of an item, or its place before a change */
export interface ItemPlace {
  stack_id?: number;
  parent_id?: number;
  order_id?: number;
}

/** An item and the id of the folder that contains it */
export interface LocatedItem {
  item: StackRecord;
  parentId: number;
}

type Writable<Map extends object> = { -readonly [Key in keyof Map]: Map[Key] };

/**
 * Sorted lists of a tree's items, because reading the keys of a folder with 10,000 items takes milliseconds. Every
 * change made here updates them. Places that were written directly are noticed at the next access.
 */
interface TreeIndex {
  /** Item id → parent id */
  parents?: Map<number, number>;
  /** Parent id → children in their order */
  children: Map<number, StackRecord[]>;
}

const indexes = new WeakMap<StackMap, TreeIndex>();

function indexOf(tree: StackMap): TreeIndex {
  const index = indexes.get(tree) ?? { children: new Map() };
  indexes.set(tree, index);
  return index;
}

/** Returns a tree of the given items, each one under its `parent_id`. */
export function makeStackMap(records: Iterable<StackRecord>): StackMap {
  const tree: Writable<StackMap> = {};
  for (const record of records) childrenToWrite(tree, record.parent_id)[record.stack_id] = [record];
  return tree;
}

/** Returns the items of a folder, sorted by place. Don't keep the list: the next change modifies it. */
export function childrenInOrder(tree: StackMap, parentId: number): readonly StackRecord[] {
  return inOrder(childList(tree, parentId));
}

/** Finds an item. The hint is the folder in which it is expected. */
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

/** Throws if moving an item to the destination would break the tree. */
export function assertMoveKeepsTree(
  tree: StackMap,
  record: Pick<StackRecord, "stack_id" | "is_url">,
  destination: number | string,
  /** The parents of folders that the server has announced but not sent yet */
  deferredParents?: ReadonlyMap<number, number>,
): void {
  assertDestination(record, Number(destination), (id) => {
    const found = locateStackItem(tree, id);
    // The root folder of a public collection isn't part of its tree.
    if (!found) return deferredParents?.get(id) ?? (tree[id] && !tree[ROOT_ID] ? ROOT_ID : undefined);
    return found.item.is_url === FOLDER ? found.parentId : undefined;
  });
}

/**
 * Checks the same rule for a tree that is stored elsewhere. `parentOfFolder` returns undefined if an id doesn't belong
 * to a folder.
 */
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

/** Returns the actual place of an item among this many siblings: everything after the last one is the end. */
export function clampPlace(siblings: number, wanted: number | "end"): number {
  const end = siblings + 1;
  // NaN also means the end.
  return wanted !== "end" && wanted < end ? Math.max(Math.trunc(wanted), 1) : end;
}

/**
 * Inserts a record into the folder given by its `parent_id`, and returns its place. Replaces a record with the same id,
 * wherever that is.
 */
export function insertItem(tree: StackMap, record: StackRecord, target?: TargetPlace): number {
  const old = locateStackItem(tree, record.stack_id, record.parent_id);
  if (old) removeFromFolder(tree, old.parentId, old.item);
  return putIn(tree, record, target);
}

/**
 * Moves an item from its old place to the folder given by the record's `parent_id`, and returns its new place. The
 * record may be the item itself, with its new place already set. Throws without changing anything if the item isn't at
 * its old place.
 */
export function moveItem(tree: StackMap, oldPlace: ItemPlace, record: StackRecord, target?: TargetPlace): number {
  const { item, parentId } = requireItem(tree, oldPlace, record);
  removeFromFolder(tree, parentId, item);
  return putIn(tree, record, target);
}

/** One of several moves */
export interface ItemMove {
  item: StackRecord;
  parentId: number;
  place: number | "end";
}

/**
 * Has the same result as calling `moveItem` for each move, but renumbers the places only once at the end. Returns the
 * folders that have changed.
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
      if (!found) throw new Error(`Item ${item.stack_id} isn't in any folder.`);
      const { parentId: from } = found;
      const left = listIn(from);
      const position = left[item.order_id - 1] === item ? item.order_id - 1 : left.indexOf(item);
      const stays = from === parentId;
      if (!stays) childrenToWrite(tree, parentId);
      const siblings = stays ? left : listIn(parentId);
      const target = clampPlace(siblings.length - (stays ? 1 : 0), place) - 1;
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

/**
 * Removes an item with everything inside it. Returns the removed items, starting with the item itself. Throws if it
 * doesn't exist.
 */
export function removeItem(tree: StackMap, place: ItemPlace): StackRecord[] {
  const { item, parentId } = requireItem(tree, place);
  removeFromFolder(tree, parentId, item);
  const { children, parents } = indexOf(tree);
  const removed = [item];
  // The list grows during the loop, because each folder adds its items.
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

function removeFromFolder(tree: StackMap, parentId: number, item: StackRecord): void {
  const siblings = childList(tree, parentId);
  const position = siblings.indexOf(item);
  if (position >= 0) siblings.splice(position, 1);
  // Sorted only after removing the item, because it may already contain its new place.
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
  siblings.splice(clampPlace(siblings.length, target ?? record.order_id) - 1, 0, record);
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

/** Returns the same list, sorted again if places were written directly. */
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
