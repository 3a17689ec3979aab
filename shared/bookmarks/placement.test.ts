import { expect, it } from "vitest";
import { alterStackOrder } from "../../src/server/state/alter-stack-order.ts";
import { AppState } from "../../src/server/state/app-state.ts";
import {
  assertMoveKeepsTree,
  childrenInOrder,
  clampPlace,
  insertItem,
  locateStackItem,
  makeStackMap,
  moveItem,
  moveItems,
  removeItem,
} from "./placement.ts";
import { FOLDER, LINK, QUICK_BAR_ID, type StackMap, type StackRecord, TEXT_DOCUMENT } from "./stack-record.ts";

function item(stack_id: number, parent_id: number, order_id: number, is_url: StackRecord["is_url"] = LINK) {
  return { stack_id, parent_id, order_id, is_url } as StackRecord;
}

/**
 * Folder 1 contains the links 11 to 15. Folder 2 contains the links 21 to 23 and folder 3, which contains folder 4 with
 * link 41.
 */
function sample(): StackMap {
  const links = (folder: number, count: number) =>
    Array.from({ length: count }, (_, index) => item(folder * 10 + index + 1, folder, index + 1));
  return makeStackMap([
    item(1, 0, 1, FOLDER),
    item(2, 0, 2, FOLDER),
    ...links(1, 5),
    ...links(2, 3),
    item(3, 2, 4, FOLDER),
    item(4, 3, 1, FOLDER),
    item(41, 4, 1),
  ]);
}

/** Returns the ids in a folder after checking that their places are 1 to n. */
function idsIn(tree: StackMap, folder: number): number[] {
  const records = Object.values(tree[folder] ?? {}).map((entry) => entry[0] as StackRecord);
  records.sort((one, other) => one.order_id - other.order_id);
  expect(records.map((record) => record.order_id)).toEqual(records.map((_, index) => index + 1));
  expect(records.every((record) => record.parent_id === folder)).toBe(true);
  const ids = records.map((record) => record.stack_id);
  expect(childrenInOrder(tree, folder).map((record) => record.stack_id)).toEqual(ids);
  return ids;
}

it("moves an item within its folder, even if the record already contains the new place", () => {
  const tree = sample();
  const record = tree[1]![12]![0];
  expect(moveItem(tree, { parent_id: 1, order_id: 2 }, record, 4)).toBe(4);
  expect(idsIn(tree, 1)).toEqual([11, 13, 14, 12, 15]);

  record.order_id = 1;
  expect(moveItem(tree, { parent_id: 1, order_id: 4 }, record)).toBe(1);
  expect(idsIn(tree, 1)).toEqual([12, 11, 13, 14, 15]);
});

it("moves an item into another folder, and removes the entry of an empty folder", () => {
  const tree = sample();
  const record = tree[4]![41]![0];
  record.parent_id = 2;
  expect(moveItem(tree, { parent_id: 4, order_id: 1 }, record, "end")).toBe(5);
  expect(idsIn(tree, 2)).toEqual([21, 22, 23, 3, 41]);
  expect(tree[4]).toBeUndefined();

  record.parent_id = 4;
  expect(moveItem(tree, { parent_id: 2, order_id: 5 }, record, 9)).toBe(1);
  expect(idsIn(tree, 4)).toEqual([41]);
});

it("changes nothing if an item isn't at the given place", () => {
  const tree = sample();
  const before = structuredClone(tree);
  expect(() => moveItem(tree, { parent_id: 2 }, tree[1]![11]![0], 1)).toThrow("Item 11 isn't in folder 2.");
  expect(() => removeItem(tree, { stack_id: 99, parent_id: 1 })).toThrow();
  expect(tree).toEqual(before);
});

it("changes the open account's tree on pages without lists", async () => {
  const tree = sample();
  AppState.bookmarks.stack = tree;
  expect(await alterStackOrder({ parent_id: 1, order_id: 1 }, tree[1]![11]![0], "end")).toBe(5);
  expect(await alterStackOrder({ ...tree[1]![12]![0] }, null, null, { no_animation: true })).toBeUndefined();
  expect(idsIn(tree, 1)).toEqual([13, 14, 15, 11]);
  await expect(alterStackOrder({ stack_id: 12, parent_id: 1 })).rejects.toThrow("Item 12 isn't in folder 1.");
});

it("removes a folder with everything below it", () => {
  const tree = sample();
  expect(locateStackItem(tree, 41)).toMatchObject({ parentId: 4 });
  expect(removeItem(tree, { stack_id: 3, parent_id: 2 }).map((record) => record.stack_id)).toEqual([3, 4, 41]);
  expect(Object.keys(tree)).toEqual(["0", "1", "2"]);
  expect(idsIn(tree, 2)).toEqual([21, 22, 23]);
  expect(locateStackItem(tree, 41)).toBeNull();
});

it("inserts a record only once, replacing an earlier one with the same id", () => {
  const tree = sample();
  insertItem(tree, item(16, 1, 2));
  expect(idsIn(tree, 1)).toEqual([11, 16, 12, 13, 14, 15]);
  const newer = item(16, 2, 1);
  insertItem(tree, newer);
  expect(idsIn(tree, 1)).toEqual([11, 12, 13, 14, 15]);
  expect(idsIn(tree, 2)).toEqual([16, 21, 22, 23, 3]);
  expect(locateStackItem(tree, "16", 1)).toEqual({ item: newer, parentId: 2 });
});

it("treats every place after the last item as the end", () => {
  const cases: [siblings: number, wanted: number | "end", place: number][] = [
    [3, "end", 4],
    [3, 4, 4],
    [3, 7, 4],
    [3, 2, 2],
    [3, 0, 1],
    [0, "end", 1],
    [3, Number.NaN, 4],
  ];
  for (const [siblings, wanted, place] of cases) expect(clampPlace(siblings, wanted)).toBe(place);
});

it("sorts places that were written directly: as text, with gaps, or in a new order", () => {
  const tree = makeStackMap([item(1, 0, 2), { ...item(2, 0, 0), order_id: "10" as never }, item(3, 0, 4)]);
  expect(childrenInOrder(tree, 0).map((record) => record.stack_id)).toEqual([1, 3, 2]);
  insertItem(tree, item(4, 0, 2));
  expect(idsIn(tree, 0)).toEqual([1, 4, 3, 2]);
  for (const record of childrenInOrder(tree, 0)) record.order_id = 5 - record.order_id;
  expect(childrenInOrder(tree, 0).map((record) => record.stack_id)).toEqual([2, 3, 4, 1]);
});

it("doesn't allow folders inside themselves or in the quick bar", () => {
  const tree = sample();
  const folder = tree[2]![3]![0];
  const link = tree[1]![11]![0];
  const allowed: [StackRecord, number][] = [
    [folder, 0],
    [folder, 1],
    [folder, 2],
    [link, 4],
    [link, QUICK_BAR_ID],
  ];
  const refused: [StackRecord, number][] = [
    [folder, 3],
    [folder, 4],
    [folder, QUICK_BAR_ID],
    [link, 12],
    [link, 99],
    [link, -2],
    [item(50, 0, 1, TEXT_DOCUMENT), QUICK_BAR_ID],
  ];
  for (const [record, destination] of allowed) assertMoveKeepsTree(tree, record, destination);
  for (const [record, destination] of refused) expect(() => assertMoveKeepsTree(tree, record, destination)).toThrow();

  // Folder 60 is inside folder 61, which is inside folder 3. Neither has arrived yet.
  const deferred = new Map([
    [60, 61],
    [61, 3],
  ]);
  assertMoveKeepsTree(tree, link, 60, deferred);
  expect(() => assertMoveKeepsTree(tree, folder, 60, deferred)).toThrow();

  // A public collection shows the contents of folder 8.
  const [inner, outer] = [item(81, 8, 1, FOLDER), item(82, 8, 2, FOLDER)];
  const collection = makeStackMap([inner, outer, item(83, 81, 1)]);
  for (const destination of [8, 82]) assertMoveKeepsTree(collection, item(83, 81, 1), destination);
  for (const destination of [81, 9]) expect(() => assertMoveKeepsTree(collection, inner, destination)).toThrow();
});

it("gives the same result as plain arrays after a thousand random changes", () => {
  let seed = 7;
  const random = (below: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % below;
  };
  const folders = [1, 2, 3, 4];
  const tree = makeStackMap(folders.map((id, index) => item(id, 0, index + 1, FOLDER)));
  const lists = new Map<number, number[]>(folders.map((id) => [id, []]));
  for (let step = 0; step < 1000; step++) {
    const from = folders[random(4)]!;
    const to = folders[random(4)]!;
    const source = lists.get(from)!;
    const target = lists.get(to)!;
    const id = source[random(source.length || 1)];
    if (id === undefined || random(3) === 0) {
      const place = random(target.length + 3) + 1;
      insertItem(tree, item(100 + step, to, place));
      target.splice(place - 1, 0, 100 + step);
      continue;
    }
    const record = tree[from]![id]![0];
    if (random(4) === 0) {
      const moves = Array.from({ length: 5 }, () => {
        const parentId = folders[random(4)]!;
        return { id: source[random(source.length)]!, parentId, place: random(9) + 1 };
      });
      const items = moves.map((move) => ({ ...move, item: tree[from]![move.id]![0] }));
      moveItems(tree, items);
      for (const { id, parentId, place } of moves) {
        for (const ids of lists.values()) if (ids.includes(id)) ids.splice(ids.indexOf(id), 1);
        lists.get(parentId)!.splice(place - 1, 0, id);
      }
      for (const [folder, ids] of lists) expect(idsIn(tree, folder)).toEqual(ids);
      continue;
    }
    const oldPlace = { ...record };
    source.splice(source.indexOf(id), 1);
    if (random(4) === 0) {
      removeItem(tree, oldPlace);
      continue;
    }
    const place = random(target.length + 1) + 1;
    target.splice(place - 1, 0, id);
    Object.assign(record, { parent_id: to, order_id: place });
    moveItem(tree, oldPlace, record);
  }
  for (const [folder, ids] of lists) expect(idsIn(tree, folder)).toEqual(ids);
});
