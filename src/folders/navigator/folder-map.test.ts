/*
 * Checks the pure folder functions with one irregular list, `ODD`, which is turned into sorted
 * entries and, where needed, an index by id. The later tests work on those results, so they depend
 * on the order and the parents that `buildFolderMap` gives.
 */
import { expect, it } from "vitest";
import {
  buildFolderMap,
  childFolders,
  foldersForIds,
  indexFoldersById,
  recommendationFolderContext,
  siblingFolders,
} from "./folder-map.ts";
import type { NavigatorLocation } from "./types.ts";

const folder = (id: number, name: string, parentId = 0, label?: string): NavigatorLocation =>
  label === undefined ? { id, name, parentId } : { id, name, parentId, label };

/**
 * Folder 3 has an unknown parent, 5 and 6 contain each other, 8 occurs twice, and NaN can't be an
 * id.
 */
const ODD = [
  folder(10, "Flat hunt"),
  folder(42, "  Leipzig ", 10),
  folder(46, "Dresden", 10),
  folder(47, "Dresden", 10),
  folder(3, "Lost", 99),
  folder(5, "B", 6),
  folder(6, "A", 5),
  folder(7, "", 0, "Work › Old"),
  folder(8, ""),
  folder(8, " "),
  folder(Number.NaN, "Nobody's"),
];

// Climbing from 5 passes 6 and meets 5 again, which gives 0, 6, 5. Starting at 6 gives 0, 5, 6.
// Both folders called Dresden have the same path, so their ids decide the order.
it("gives each folder a path from the root, whatever the tree is like", () => {
  const entries = buildFolderMap(ODD, "Start", "Ohne Namen");
  expect(entries.map(({ path, pathIds }) => [path, ...pathIds])).toEqual([
    ["Start", 0],
    ["Start / A / B", 0, 6, 5],
    ["Start / B / A", 0, 5, 6],
    ["Start / Flat hunt", 0, 10],
    ["Start / Flat hunt / Dresden", 0, 10, 46],
    ["Start / Flat hunt / Dresden", 0, 10, 47],
    ["Start / Flat hunt / Leipzig", 0, 10, 42],
    ["Start / Lost", 0, 3],
    ["Start / Ohne Namen", 0, 8],
    ["Start / Work › Old", 0, 7],
  ]);
  expect(buildFolderMap()).toEqual([
    { id: 0, parentId: null, name: "Home", path: "Home", label: "Home", pathIds: [0] },
  ]);
});

it("returns the children and siblings of a folder", () => {
  const entries = buildFolderMap(ODD);
  const byId = indexFoldersById(entries);
  const ids = (found: { id: number }[]) => found.map(({ id }) => id);
  expect(ids(childFolders("10", entries))).toEqual([46, 47, 42]);
  expect(ids(siblingFolders(42, entries))).toEqual([46, 47, 42]);
  // Folder 3 is absent: its path starts at the root, but its `parentId` is still 99.
  expect(ids(siblingFolders(0, entries, byId))).toEqual([10, 8, 7]);
  expect(ids(siblingFolders(1234, entries, byId))).toEqual([10, 8, 7]);
  expect(siblingFolders(0, [])).toEqual([]);
  expect(ids(foldersForIds([42, 1234, 10], byId))).toEqual([42, 10]);
});

// Blank names are dropped before the last one becomes the parent. An unknown id counts as the
// root, whose own name is left out.
it.each<[id: number, names: string[], parent: string, ancestors: string[]]>([
  [0, [], "", []],
  [42, [], "Leipzig", ["Flat hunt"]],
  [10, ["Altbau", " ", "Balkon"], "Balkon", ["Flat hunt", "Altbau"]],
  [1234, ["Altbau"], "Altbau", []],
])("describes the location %i with %j", (id, names, parentFolderName, ancestorFolderNames) => {
  const byId = indexFoldersById(buildFolderMap(ODD));
  expect(recommendationFolderContext(id, names, byId)).toEqual({ parentFolderName, ancestorFolderNames });
});
