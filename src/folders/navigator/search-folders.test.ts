import { expect, it } from "vitest";
import { buildFolderMap } from "./folder-map.ts";
import { searchFolders } from "./search-folders.ts";

const entries = buildFolderMap([
  { id: 1, name: "Café" },
  { id: 2, name: "Recipes", parentId: 1 },
  { id: 3, name: "Cakes", parentId: 2 },
  { id: 4, name: "Straße" },
  { id: 5, name: "Wohnungsübergabe", parentId: 4 },
  { id: 6, name: "Wohnen auf dem Land" },
  { id: 7, name: "Land" },
]);

it.each<[query: string, ...paths: string[]]>([
  ["cafe/rec", "Home / Café / Recipes", "Home / Café / Recipes / Cakes"],
  ["CAKES › café", "Home / Café / Recipes / Cakes"],
  ["strasse", "Home / Straße", "Home / Straße / Wohnungsübergabe"],
  ["wohn", "Home / Wohnen auf dem Land", "Home / Straße / Wohnungsübergabe"],
  ["land", "Home / Land", "Home / Wohnen auf dem Land"],
  ["uber wohn", "Home / Straße / Wohnungsübergabe"],
  ["nowhere"],
  [" "],
])("finds with %j", (query, ...paths) => {
  expect(searchFolders(query, entries).map(({ path }) => path)).toEqual(paths);
});

it("never finds the root, and returns no more than requested", () => {
  expect(searchFolders("home", entries).map(({ id }) => id)).toEqual([1, 7, 4, 6, 2, 5, 3]);
  expect(searchFolders("home", entries, 2)).toHaveLength(2);
  expect(searchFolders("land", entries)[0]).toMatchObject({ id: 7, searchScore: 100 + 25 + 18 });
});
