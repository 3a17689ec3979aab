/*
 * Checks which links of a folder are found and how labels are shortened, using small trees in
 * memory. Results are reduced to ids, so one array shows both selection and order.
 */
import { expect, it } from "vitest";
import { FOLDER, type StackMap, TEXT_DOCUMENT } from "../../../shared/bookmarks/index.ts";
import { firstFolderBookmarks } from "./folder-contents.ts";
import { initialsOf } from "./initials.ts";
import { treeOf } from "./preview-fixture.ts";

const idsIn = (tree: StackMap, limit?: number) => firstFolderBookmarks(tree, 1, limit).map(({ stack_id }) => stack_id);

it("finds a folder's own links first, then those below it, level by level", () => {
  const tree = treeOf(
    [2, 1, "Folder", { is_url: FOLDER }],
    [3, 1, "Second", { order_id: 9 }],
    [4, 1, "First", { order_id: 8 }],
    [5, 1, "Document", { is_url: TEXT_DOCUMENT }],
    [6, 1, "Other folder", { is_url: FOLDER }],
    [20, 2, "Deeper", { is_url: FOLDER }],
    [21, 2, "Below"],
    [200, 20, "Deepest"],
    [60, 6, "Beside"],
  );
  // Links 4 and 3 follow their `order_id` of 8 and 9. Folders 2 and 6 then give 21 and 60, and
  // folder 20, queued while 2 was read, gives 200.
  expect(idsIn(tree)).toEqual([4, 3, 21, 60, 200]);
  expect(idsIn(tree, 3)).toEqual([4, 3, 21]);
  expect(firstFolderBookmarks(tree, 99)).toEqual([]);
});

it("excludes items of other users, and ends if folders form a cycle", () => {
  const tree = treeOf(
    [2, 1, "Own"],
    [3, 1, "Published", { webfeed: 1 }],
    [4, 1, "Collection", { objWebFeed: { path: "tea", thumbnail: "" } }],
    [5, 1, "Folder", { is_url: FOLDER }],
    [1, 5, "Folder around it", { is_url: FOLDER }],
  );
  // Item 6 is filed under folder 1 but names 7 as its parent, so it must be left out.
  const strayed = { ...tree[1], 6: { 0: { ...tree[1]![2]![0], stack_id: 6, parent_id: 7 } } };
  expect(idsIn({ ...tree, 1: strayed })).toEqual([2]);
});

// Letters are taken by code point, so 𝒜 stays whole. A label without words gives its first
// character after trimming.
it.each([
  ["Top floor, no lift", "TF"],
  ["école", "É"],
  ["3D-Druck", "3D"],
  ["«𝒜lt» bau", "𝒜B"],
  [" 🎸!", "🎸"],
  ["", ""],
])("shortens “%s” to “%s”", (label, initials) => expect(initialsOf(label)).toBe(initials));
