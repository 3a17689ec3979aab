/*
 * Checks which link a queue starts with, which one comes before or after another, and what a
 * shuffle contains. The tests share one small tree that is built anew before each of them, since
 * some add or remove items. They pass in entries with an id and an address, and compare the ids of
 * the records that come back. The function that accepts links is replaced where a test needs links
 * that may not play.
 */
import { beforeEach, expect, it } from "vitest";
import {
  FOLDER,
  insertItem,
  LINK,
  removeItem,
  type StackMap,
  type StackRecord,
} from "../../../../shared/bookmarks/index.ts";
import {
  buildShuffledQueue,
  findQueueItem,
  firstQueueItem,
  flattenFolder,
  neighbourAfterGhost,
  neighbourInFolder,
  neighbourInList,
  playbackRootFor,
  type QueueEntry,
} from "./play-queue.ts";

let tree: StackMap;

const address = (id: number) => `https://a.example/${id}`;
/**
 * An entry whose address matches the tree. Tests that need an outdated entry write the address
 * themselves.
 */
const item = (id: number) => ({ stack_id: id, value: address(id) });
/**
 * Converts ids to numbers, as an id may also be a string, and passes null through for "nothing
 * found".
 */
const idOf = (record: { stack_id: number | string } | null) => record && Number(record.stack_id);
const idsOf = (records: readonly { stack_id: number | string }[]) => records.map(idOf);
const anything = () => true;

/**
 * Appends in the order of the arguments, so the calls in `beforeEach` define the displayed order.
 */
function add(parent_id: number, ...ids: number[]): void {
  for (const stack_id of ids) {
    // Multiples of 10 are folders.
    const is_url = stack_id % 10 ? LINK : FOLDER;
    insertItem(tree, { stack_id, parent_id, is_url, value: is_url ? address(stack_id) : "" } as StackRecord, "end");
  }
}

/** 1, the folder 10 with 11, the folder 20 with 21 and 22, and 12; then 2, the public collection 30 with 31, and 3 */
beforeEach(() => {
  tree = {};
  add(0, 1, 10, 2, 30, 3);
  add(10, 11, 20, 12);
  add(20, 21, 22);
  add(30, 31);
  // The feed turns folder 30 into a public collection, so queues from outside don't enter it.
  tree[0]![30]![0].objWebFeed = { path: "/w/garden", thumbnail: "" };
});

it("lists a tree in the displayed order, and includes public collections without their contents", () => {
  expect(idsOf(flattenFolder(tree, "0"))).toEqual([1, 10, 11, 20, 21, 22, 12, 2, 30, 3]);
  expect(flattenFolder(tree, null)).toEqual([]);
  expect(idsOf(flattenFolder(tree, 30))).toEqual([31]);
});

it.each([
  ["the root folder if it is open", 0, item(22), "0", 22],
  ["the open folder that contains it", 10, item(22), "10", 22],
  ["the public collection that contains it", 0, item(31), "30", null],
  ["no folder if the open one doesn't contain it", 20, item(11), null, null],
  ["no folder if the address has changed", 0, { stack_id: 22, value: address(21) }, null, null],
  ["no folder if the item no longer exists", 0, item(99), null, null],
])("limits an item's queue to %s", (_case, view, entry, root, found) => {
  expect(playbackRootFor(tree, view, entry)).toBe(root);
  // The two functions differ for 31: its queue is limited to 30, but it can't be found from the
  // root 0, because the way there leads through a public collection.
  expect(idOf(findQueueItem(tree, view, entry))).toBe(found);
});

it.each([
  [12, {}, null],
  [12, { loop: true }, 11],
  [12, { direction: -1 }, 11],
  [12, { recursive: true }, 2],
  [2, { recursive: true }, 3],
  [3, { recursive: true }, null],
  [3, { recursive: true, loop: true }, 1],
  [1, { recursive: true, loop: true, direction: -1 }, 3],
  [11, { recursive: true }, 21],
] as const)("finds the neighbor of %i with %j", (id, options, expected) => {
  // Without `recursive`, the folder of the item is the limit: 12 is last in 10, so a loop returns
  // to 11. With it, the search leaves 10 and goes on to 2, and from 2 it passes over the
  // collection 30 to reach 3.
  expect(idOf(neighbourInFolder(tree, 0, item(id), anything, options))).toBe(expected);
});

it("returns to the same link if no other may play", () => {
  const accept = ({ stack_id }: StackRecord) => stack_id === 21;
  const options = { recursive: true, loop: true };
  // The search starts behind 21 and meets it again in the second round, before it is back at its
  // starting place.
  expect(idOf(neighbourInFolder(tree, 0, item(21), accept, options))).toBe(21);
  expect(neighbourInFolder(tree, 0, item(21), accept, { recursive: true })).toBeNull();
});

it("goes through a tree in the displayed order, from every link in both directions", () => {
  const accept = ({ stack_id }: StackRecord) => stack_id !== 21;
  const links = idsOf(flattenFolder(tree, 0).filter(({ is_url }) => is_url === LINK)) as number[];
  for (const [place, id] of links.entries()) {
    for (const direction of [1, -1] as const) {
      // The expected order, worked out without the tree: the other links in the given direction,
      // then the link itself. `at` accepts the negative places that going backwards produces.
      const around = links.map((_, steps) => links.at((place + (steps + 1) * direction) % links.length));
      const options = { recursive: true, loop: true, direction };
      expect(idOf(neighbourInFolder(tree, 0, item(id), accept, options))).toBe(around.find((each) => each !== 21));
      // With nothing to play, a loop must still come to an end.
      expect(neighbourInFolder(tree, 0, item(id), () => false, options)).toBeNull();
    }
  }
});

it("continues from the position of a deleted item, even if it was the last one in its folder", () => {
  // Removes an item, then asks for the link before its old place, the one after it, and the one
  // after it in a loop.
  const around = (id: number, parent: number, order: number, recursive: boolean) => {
    removeItem(tree, { stack_id: id, parent_id: parent });
    const place = { stackId: String(id), parent: String(parent), order };
    const towards = (direction: 1 | -1, loop = false) =>
      idOf(neighbourAfterGhost(tree, 0, place, anything, { recursive, direction, loop }));
    return [towards(-1), towards(1), towards(1, true)];
  };
  add(20, 23, 24, 25);
  expect(around(23, 20, 3, false)).toEqual([22, 24, 24]);
  // 25 has the order 4 because the removal of 23 moved it up. No sibling is left at 4 or later, so
  // the search leaves folder 20 and finds 12.
  expect(around(25, 20, 4, true)).toEqual([24, 12, 12]);
  expect(around(3, 0, 5, true)).toEqual([2, null, 1]);
  expect(neighbourAfterGhost(tree, 0, { stackId: "3", parent: null, order: null }, anything)).toBeNull();
  // The old parent 0 isn't inside the root 10, so there is no place to continue from.
  expect(neighbourAfterGhost(tree, 10, { stackId: "3", parent: "0", order: 1 }, anything)).toBeNull();
});

it("shuffles every item once, starting with the current one, with the same result for the same seed", () => {
  const queue = (mode: "shuffle" | "randomFolders" | "folderShuffle", current: number | null, seed = 7) =>
    idsOf(buildShuffledQueue(tree, 0, current ? item(current) : null, ({ stack_id }) => stack_id !== 2, mode, seed));
  expect(queue("shuffle", 22)).toEqual(queue("shuffle", 22));
  expect(queue("shuffle", 22)[0]).toBe(22);
  // Sorting as text is enough here, since both sides are sorted the same way.
  expect(queue("shuffle", 22).toSorted()).toEqual([1, 11, 12, 21, 22, 3].toSorted());
  // The current item stays in the queue, although it wouldn't be chosen again.
  expect(queue("folderShuffle", 2)).toHaveLength(3);
  // Only links directly in the root take part, and 22 isn't one of them. A current item that is
  // missing empties the queue.
  expect(queue("folderShuffle", 22)).toEqual([]);
  // The folder of the current item moves to the front as a whole and keeps its order, so 21 comes
  // before 22.
  expect(queue("randomFolders", 22).slice(0, 2)).toEqual([21, 22]);
  add(20, 23);
  // Pins the random sequence. Seed 0 draws place 0 twice: 21, 22, 23 becomes 23, 22, 21 and then
  // 22, 23, 21.
  expect(idsOf(buildShuffledQueue(tree, 20, null, anything, "shuffle", 0))).toEqual([22, 23, 21]);
});

it("starts at either end of a folder, a tree or search results", () => {
  const first = (mode: "folder" | "recursive", results: QueueEntry[] | null = null, direction: 1 | -1 = 1) =>
    idOf(firstQueueItem(tree, 10, anything, mode, results, direction)?.item ?? null);
  expect(first("folder")).toBe(11);
  expect(first("recursive", null, -1)).toBe(12);
  // 99 doesn't exist and 3 is outside folder 10, so 22 is the first usable result and 11 the last.
  const results = [item(99), item(3), item(22), item(11)];
  expect(first("folder", results, 1)).toBe(22);
  expect(first("folder", results, -1)).toBe(11);
  const start = firstQueueItem(tree, 10, anything, "shuffle", results);
  expect(idsOf(start!.shuffle!).toSorted()).toEqual([11, 22]);
  expect(firstQueueItem(tree, 10, () => false, "shuffle")).toBeNull();
});

it("follows a list, skipping items that were deleted or have another address", () => {
  const list = [item(21), item(99), { stack_id: 3, value: "https://a.example/old" }, item(12)];
  const next = (id: number, options = {}) => idOf(neighbourInList(tree, 0, item(id), anything, list, options));
  expect(next(21)).toBe(12);
  expect(next(12)).toBeNull();
  expect(next(12, { loop: true })).toBe(21);
  // 2 is in the tree but not in the list. `enterFromOutside` then starts at the end of the list
  // that the direction comes from.
  expect(next(2)).toBeNull();
  expect(next(2, { enterFromOutside: true })).toBe(21);
  expect(next(2, { enterFromOutside: true, direction: -1 })).toBe(12);
});
