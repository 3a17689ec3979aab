/**
 * Finds the first link to play in a tree, the neighbors of a link, and where a queue continues if its item has been
 * deleted. All functions use the tree as it is when they are called. Callers decide whether a link may play.
 */
import {
  childrenInOrder,
  FOLDER,
  LINK,
  locateStackItem,
  type StackMap,
  type StackRecord,
} from "../../../../shared/bookmarks/index.ts";
import type { PlaybackMode, PlaybackState } from "../../../../shared/protocol/index.ts";

type Id = number | string;

/** A link at the time when a list was created. It is only used while the tree still contains it with this address. */
export interface QueueEntry {
  stack_id: Id;
  value: string;
}

/** Whether a link may play */
export type AcceptItem = (record: StackRecord) => boolean;
export type Direction = 1 | -1;

export interface StepOptions {
  /** Continues at the other end. */
  loop?: boolean;
  direction?: Direction;
}

export interface FolderStepOptions extends StepOptions {
  /** Includes the whole tree, not only the item's folder. */
  recursive?: boolean;
}

export interface QueueStart {
  item: StackRecord;
  /** Null unless the order is a shuffle */
  shuffle: QueueEntry[] | null;
  results: readonly QueueEntry[] | null;
}

const SHUFFLES: readonly PlaybackMode[] = ["shuffle", "randomFolders", "folderShuffle"];

/** Whether a record is a folder of the account itself, whose contents a queue includes */
export function isPlainFolder({ is_url, objWebFeed }: StackRecord): boolean {
  return is_url === FOLDER && !objWebFeed;
}

function isPlainLink({ is_url, objWebFeed }: StackRecord): boolean {
  return is_url === LINK && !objWebFeed;
}

function isSame(one: QueueEntry, other: QueueEntry): boolean {
  return Number(one.stack_id) === Number(other.stack_id) && one.value === other.value;
}

/** Everything below a folder, parents first. Public collections are included without their contents. */
export function flattenFolder(tree: StackMap, root: Id | null | undefined): StackRecord[] {
  if (root === null || root === undefined) return [];
  const all: StackRecord[] = [];
  const seen = new Set([Number(root)]);
  const left = [...childrenInOrder(tree, Number(root))].reverse();
  for (let record = left.pop(); record; record = left.pop()) {
    all.push(record);
    if (!isPlainFolder(record) || seen.has(record.stack_id)) continue;
    seen.add(record.stack_id);
    const children = childrenInOrder(tree, record.stack_id);
    for (let place = children.length - 1; place >= 0; place--) left.push(children[place]!);
  }
  return all;
}

/** The folders above an item, nearest first, up to the root but without it. Null if the item isn't below the root. */
function foldersAbove(tree: StackMap, root: Id, { parent_id }: StackRecord): StackRecord[] | null {
  const above: StackRecord[] = [];
  const seen = new Set<number>();
  for (let id = parent_id; id !== Number(root); ) {
    const folder = seen.has(id) ? undefined : locateStackItem(tree, id)?.item;
    if (folder?.is_url !== FOLDER) return null;
    seen.add(id);
    above.push(folder);
    id = folder.parent_id;
  }
  return above;
}

/** Whether a queue from this root includes an item */
function isReached(tree: StackMap, root: Id, record: StackRecord): boolean {
  return foldersAbove(tree, root, record)?.every(isPlainFolder) ?? false;
}

/** The link below a root with this id and exactly this address */
export function findQueueItem(tree: StackMap, root: Id | null | undefined, item: QueueEntry): StackRecord | null {
  const record = locateStackItem(tree, item.stack_id)?.item;
  if (root === null || root === undefined || !record || !isPlainLink(record) || record.value !== item.value)
    return null;
  return isReached(tree, root, record) ? record : null;
}

/** The folder that limits an item's queue: the nearest public collection around it, or the view's root */
export function playbackRootFor(
  tree: StackMap,
  viewRoot: Id | null | undefined,
  item: QueueEntry | null | undefined,
): string | null {
  if (viewRoot === null || viewRoot === undefined || !item) return null;
  const record = locateStackItem(tree, item.stack_id)?.item;
  if (record?.is_url !== LINK || record.value !== item.value) return null;
  const above = foldersAbove(tree, viewRoot, record);
  return above && String(above.find(({ objWebFeed }) => objWebFeed)?.stack_id ?? viewRoot);
}

/** Moves from one position to the next until something is found. In a loop, the starting position is checked last. */
function step<Entry, Found>(
  entries: readonly Entry[],
  from: number,
  { direction = 1, loop = false }: StepOptions,
  find: (entry: Entry) => Found | null,
): Found | null {
  const { length } = entries;
  for (let steps = 1; steps <= length; steps++) {
    const place = from + steps * direction;
    if (!loop && (place < 0 || place >= length)) return null;
    const found = find(entries[((place % length) + length) % length]!);
    if (found !== null) return found;
  }
  return null;
}

const playable = (accept: AcceptItem) => (record: StackRecord) =>
  isPlainLink(record) && accept(record) ? record : null;

function placeOf(records: readonly StackRecord[], record: StackRecord): number {
  const place = record.order_id - 1;
  return records[place] === record ? place : records.indexOf(record);
}

/**
 * The first playable link, starting from a position in a folder. Follows the order of `flattenFolder` in either
 * direction, and stops at the first match.
 */
function playableFrom(
  tree: StackMap,
  root: number,
  start: { folderId: number; place: number },
  accept: AcceptItem,
  { direction = 1, loop = false, recursive = false }: FolderStepOptions,
): StackRecord | null {
  let { folderId, place } = start;
  let records = childrenInOrder(tree, folderId);
  const enter = (id: number) => {
    folderId = id;
    records = childrenInOrder(tree, id);
    place = direction === 1 ? 0 : records.length - 1;
  };
  for (let isSecondRound = false; ; ) {
    if (isSecondRound && folderId === start.folderId && place === start.place) return null;
    const record = records[place];
    if (record) {
      if (isPlainLink(record) && accept(record)) return record;
      if (recursive && isPlainFolder(record)) enter(record.stack_id);
      else place += direction;
    } else if (folderId !== root) {
      const folder = locateStackItem(tree, folderId)!.item;
      enter(folder.parent_id);
      place = placeOf(records, folder) + direction;
    } else {
      if (!loop || isSecondRound) return null;
      isSecondRound = true;
      enter(root);
    }
  }
}

/** The playable link before or after an item, in its folder or in the whole tree */
export function neighbourInFolder(
  tree: StackMap,
  root: Id,
  item: QueueEntry,
  accept: AcceptItem,
  options: FolderStepOptions = {},
): StackRecord | null {
  const record = findQueueItem(tree, root, item);
  if (!record) return null;
  const folderId = record.parent_id;
  const place = placeOf(childrenInOrder(tree, folderId), record) + (options.direction ?? 1);
  return playableFrom(tree, options.recursive ? Number(root) : folderId, { folderId, place }, accept, options);
}

/** The same for a deleted item, starting from its old position. The item that is there now counts as the next one. */
export function neighbourAfterGhost(
  tree: StackMap,
  root: Id,
  { order, parent }: Pick<PlaybackState, "stackId" | "parent" | "order">,
  accept: AcceptItem,
  options: FolderStepOptions = {},
): StackRecord | null {
  if (parent === null || order === null || !Number.isFinite(order)) return null;
  const folderId = Number(parent);
  if (folderId !== Number(root)) {
    const folder = locateStackItem(tree, folderId)?.item;
    if (!folder || !isPlainFolder(folder) || !isReached(tree, root, folder)) return null;
  }
  const siblings = childrenInOrder(tree, folderId);
  const behind = siblings.findIndex(({ order_id }) => order_id >= order);
  const next = behind < 0 ? siblings.length : behind;
  const place = options.direction === -1 ? next - 1 : next;
  return playableFrom(tree, options.recursive ? Number(root) : folderId, { folderId, place }, accept, options);
}

/** Random integers from 0 up to a limit, reproducible with the seed */
function randomPlaces(seed: number): (limit: number) => number {
  let state = seed >>> 0;
  return (limit) => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return Math.floor((state / 2 ** 32) * limit);
  };
}

function shuffle(entries: unknown[], random: (limit: number) => number): void {
  for (let last = entries.length - 1; last > 0; last--) {
    const other = random(last + 1);
    [entries[last], entries[other]] = [entries[other], entries[last]];
  }
}

/** A shuffled list that starts with the current item, or with its folder if only folders are shuffled */
export function buildShuffledQueue(
  tree: StackMap,
  root: Id,
  current: QueueEntry | null,
  accept: AcceptItem,
  mode: PlaybackMode,
  seed: number = Math.floor(Math.random() * 2 ** 32),
  results: readonly QueueEntry[] | null = null,
): QueueEntry[] {
  const found = results && new Map(results.map(({ stack_id, value }) => [Number(stack_id), value]));
  const playing = current && findQueueItem(tree, root, current);
  let records = (mode === "folderShuffle" ? childrenInOrder(tree, Number(root)) : flattenFolder(tree, root)).filter(
    (record) =>
      isPlainLink(record) &&
      (!found || found.get(record.stack_id) === record.value) &&
      (record === playing || accept(record)),
  );
  const random = randomPlaces(seed);
  if (mode === "randomFolders") {
    const byFolder = new Map<number, StackRecord[]>();
    for (const record of records) {
      const folder = byFolder.get(record.parent_id);
      if (folder) folder.push(record);
      else byFolder.set(record.parent_id, [record]);
    }
    const folders = [...byFolder.values()];
    shuffle(folders, random);
    const first = folders.findIndex((folder) => playing !== null && folder.includes(playing));
    if (first > 0) folders.unshift(...folders.splice(first, 1));
    records = folders.flat();
  } else shuffle(records, random);

  const place = playing ? records.indexOf(playing) : -1;
  if (current && place < 0 && !results) return [];
  if (place > 0 && mode !== "randomFolders") records = [...records.slice(place), ...records.slice(0, place)];
  return records.map(({ stack_id, value }) => ({ stack_id, value }));
}

/** The first item of a new queue; null if nothing may play */
export function firstQueueItem(
  tree: StackMap,
  root: Id | null | undefined,
  accept: AcceptItem,
  mode: PlaybackMode,
  results: readonly QueueEntry[] | null = null,
  direction: Direction = 1,
): QueueStart | null {
  if (root === null || root === undefined) return null;
  const shuffled = SHUFFLES.includes(mode)
    ? buildShuffledQueue(tree, root, null, accept, mode, undefined, results)
    : null;
  const list = shuffled ?? results;
  const item = list
    ? step(list, before(list, direction), { direction }, inTree(tree, root, accept))
    : firstInFolder(mode === "recursive" ? flattenFolder(tree, root) : childrenInOrder(tree, Number(root)));
  return item && { item, shuffle: shuffled, results };

  function firstInFolder(records: readonly StackRecord[]): StackRecord | null {
    return step(records, before(records, direction), { direction }, playable(accept));
  }
}

/** The position just outside a list, from which the first step leads to its first entry */
function before({ length }: readonly unknown[], direction: Direction): number {
  return direction === 1 ? -1 : length;
}

const inTree = (tree: StackMap, root: Id, accept: AcceptItem) => (entry: QueueEntry) => {
  const record = findQueueItem(tree, root, entry);
  return record && accept(record) ? record : null;
};

/** The playable link before or after an item, in a shuffled list or in search results */
export function neighbourInList(
  tree: StackMap,
  root: Id,
  item: QueueEntry,
  accept: AcceptItem,
  list: readonly QueueEntry[],
  { enterFromOutside = false, ...options }: StepOptions & { enterFromOutside?: boolean } = {},
): StackRecord | null {
  if (!findQueueItem(tree, root, item)) return null;
  const place = list.findIndex((entry) => isSame(entry, item));
  if (place < 0 && !enterFromOutside) return null;
  const from = place < 0 ? before(list, options.direction ?? 1) : place;
  return step(list, from, options, inTree(tree, root, accept));
}
