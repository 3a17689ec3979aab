import { expect, it } from "vitest";
import type { StackMap, StackRecord } from "../../../shared/bookmarks/index.ts";
import { findBookmarkByUrl, findBookmarkLocations } from "./find-bookmark.ts";

const ADDRESS = "https://example.org/Moss";

function treeOf(items: (Partial<StackRecord> & { stack_id: number; parent_id: number })[]): StackMap {
  const tree: Record<number, Record<number, [StackRecord]>> = {};
  for (const item of items) {
    tree[item.parent_id] ??= {};
    tree[item.parent_id]![item.stack_id] = [{ is_url: 0, nickname: `Folder ${item.stack_id}`, ...item } as StackRecord];
  }
  return tree;
}
const link = (stack_id: number, parent_id: number, more: Partial<StackRecord> = {}) =>
  ({ stack_id, parent_id, is_url: 1, value: ADDRESS, ...more }) as const;

it("finds exactly this address, with the folders that contain it", () => {
  const tree = treeOf([
    { stack_id: 1, parent_id: 0, value: ADDRESS },
    { stack_id: 2, parent_id: 0 },
    { stack_id: 3, parent_id: 1 },
    // Two folders that contain each other
    { stack_id: 1, parent_id: 3 },
    { stack_id: 4, parent_id: 0, is_url: 2, value: ADDRESS },
    link(10, 3),
    link(11, 2),
    link(12, 0, { is_url: "1" as never }),
    link(13, 2, { webfeed: 1 }),
    link(14, 0, { value: `${ADDRESS}/` }),
    // An open collection
    link(17, 0, { is_url: 0, webfeed_source: "x", value: "https://example.org/w/x" }),
    link(15, 99, { value: "https://example.org/lost" }),
    link(16, -1, { value: "https://example.org/lost" }),
  ]);
  const places = findBookmarkLocations(tree, ADDRESS).map(({ bookmark, folderNames }) => [
    bookmark.stack_id,
    ...folderNames,
  ]);
  expect(places).toEqual([[12], [11, "Folder 2"], [10, "Folder 1", "Folder 3"]]);
  expect(findBookmarkByUrl(tree, ADDRESS)).toMatchObject({ stack_id: 12 });
  expect(findBookmarkByUrl(tree, "https://example.org/lost")).toMatchObject({ stack_id: 15 });
  expect(findBookmarkLocations(tree, "https://example.org/lost")).toEqual([]);
  expect(findBookmarkByUrl(tree, "https://example.org/w/x")).toMatchObject({ stack_id: 17 });
  expect(findBookmarkByUrl(tree, ADDRESS.toLowerCase())).toBe(false);
  expect(findBookmarkByUrl(undefined, ADDRESS)).toBe(false);
});
