/*
 * Tests how folders get their paths and labels, and which folders are listed at all. Most tests
 * pass a tree to `buildFolderLocations`, which sorts by path. One uses `FolderLocator` directly,
 * because it has to keep its state between two calls, and gets the folders in order of their ids.
 */
import { expect, it } from "vitest";
import type { StackMap, StackRecord } from "../../../shared/bookmarks/index.ts";
import { buildFolderLocations, downwards, FolderLocator } from "./folder-locations.ts";

/** A tree of folders and other items: id, parent, name, and other fields */
function treeOf(...items: [id: number, parent: number, nickname: string, more?: Partial<StackRecord>][]): StackMap {
  const tree: Record<number, Record<number, { 0: StackRecord }>> = {};
  for (const [stack_id, parent_id, nickname, more] of items) {
    tree[parent_id] ??= {};
    tree[parent_id][stack_id] = { 0: { stack_id, parent_id, nickname, is_url: 0, ...more } as StackRecord };
  }
  return tree;
}

const pathsOf = (tree: StackMap) => buildFolderLocations(tree, "Start").map(({ path }) => path);

it("describes each folder by its path, and distinguishes two with the same name", () => {
  const tree = treeOf([1, 0, "Work "], [2, 1, "Notes"], [3, 0, "notes"], [4, 2, "Link", { is_url: 1 }], [5, 1, " "]);
  // "notes" and "Notes" count as the same name, so both labels show the way from the top, which
  // for folder 3 is just its name. Sorting by language puts "notes" before "Work", although
  // capitals have lower character codes.
  expect(buildFolderLocations(tree, "Start", "Ohne Namen")).toEqual([
    { id: 0, name: "Start", path: "Start", label: "Start", displayPath: "Start", ancestorNames: [] },
    expect.objectContaining({ id: 3, parentId: 0, name: "notes", label: "notes", displayPath: "Start › notes" }),
    expect.objectContaining({ id: 1, name: "Work", label: "Work", ancestorNames: [] }),
    expect.objectContaining({ id: 2, parentId: 1, name: "Notes", label: "Work › Notes", ancestorNames: ["Work"] }),
    expect.objectContaining({ id: 5, name: "Ohne Namen", path: "Start › Work › Ohne Namen" }),
  ]);
});

it("distinguishes folders with the same path", () => {
  const twins = buildFolderLocations(treeOf([1, 0, "Work"], [2, 0, "Work"])).slice(1);
  // The paths are equal, so sorting keeps the order by id.
  expect(twins.map(({ displayPath, path }) => [path, displayPath])).toEqual([
    ["Home › Work", "Home › Work (#1)"],
    ["Home › Work", "Home › Work (#2)"],
  ]);
});

it("returns a finite path if folders are missing or form a cycle", () => {
  // Numeric keys are read in ascending order, so B, stored under parent 1, is visited before A.
  // The way up from B ends at A, which is therefore placed first and treated as a top folder. D's
  // parent 99 doesn't exist, so D is also shown below the root.
  expect(pathsOf(treeOf([1, 2, "A"], [2, 1, "B"], [3, 3, "C"], [4, 99, "D"]))).toEqual([
    "Start",
    "Start › A",
    "Start › A › B",
    "Start › C",
    "Start › D",
  ]);
});

it("updates changed folders and everything below them", () => {
  const folders = new Map([
    [1, { name: "Notes", parentId: 2 }],
    [2, { name: "Work", parentId: 0 }],
    [3, { name: "Home", parentId: 0 }],
  ]);
  // The same locator serves both calls, so the second one can reuse or must replace what the first
  // one stored.
  const locator = new FolderLocator("Start");
  const labelsAndPaths = () =>
    locator.locate(downwards(folders)).map(({ displayPath, label }) => `${label}: ${displayPath}`);
  expect(labelsAndPaths()).toEqual([
    "Start: Start",
    "Notes: Start › Work › Notes",
    "Work: Start › Work",
    "Home: Start › Home",
  ]);
  // New objects are needed, since the locator recognizes a change by identity. Folder 1 keeps its
  // object, but must get a new path because the folders above it changed.
  folders.set(2, { name: "Office", parentId: 3 });
  folders.set(3, { name: "notes", parentId: 0 });
  expect(labelsAndPaths()).toEqual([
    "Start: Start",
    "notes › Office › Notes: Start › notes › Office › Notes",
    "Office: Start › notes › Office",
    "notes: Start › notes",
  ]);
});

it("excludes other users' collections, in which nothing can be saved", () => {
  const tree = treeOf(
    [1, 0, "Mine"],
    [2, 1, "Recipes from Föhr", { webfeed_source: "foehr" }],
    [3, 2, "Cakes", { webfeed: true }],
  );
  expect(pathsOf(tree)).toEqual(["Start", "Start › Mine"]);
});
