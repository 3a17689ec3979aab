/*
 * Checks folding, word search and path search against one small tree that the cases share and only
 * read, so their order doesn't matter.
 */
import { expect, it } from "vitest";
import { FOLDER, LINK, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { BookmarkPickerIndex } from "./bookmark-picker-index.ts";

/**
 * A record with a value becomes a link and one without becomes a folder.
 */
const record = (stack_id: number, parent_id: number, nickname: string, value = "") =>
  ({ stack_id, parent_id, nickname, value, is_url: value ? LINK : FOLDER }) as StackRecord;

/** Below folder 7 */
const index = new BookmarkPickerIndex(
  [
    record(1, 7, "Umzug/Behörden"),
    record(2, 1, "Ummelden", "https://amt.example/ummelden"),
    record(3, 1, "Bürgeramt Diyarbakır Ρόδος", "https://amt.example"),
    record(4, 7, "Rezepte"),
    record(5, 4, "Crème brûlée", "https://suess.example"),
    record(6, 7, "Rezepte"),
    record(8, 7, "", "https://leer.example/amt"),
  ],
  7,
  "Unbenannt",
);

// Every word must match: "amt umm" drops record 3, which contains only "amt". Words before a path
// filter bookmarks but not folders, so "creme /" still lists 1, 4 and 6.
it.each([
  ["", [2, 3, 5, 8]],
  ["CREME", [5]],
  ["DIYARBAKIR", [3]],
  ["ροδοσ", [3]],
  ["amt umm", [2]],
  ["/", [1, 4, 6, 8]],
  ["amt /", [1, 4, 6, 8]],
  ["creme /", [1, 4, 6]],
  ["/umzug\\/behorden/", [2, 3]],
  ["/Umzug/Behörden/", []],
  ["umm /Umzug\\/Behörden/a", [2]],
  ["/Rezepte/", []],
  ["/rezepte (#4)/", [5]],
  ["/Keller/", []],
])("finds by %j", (query, ids) => {
  expect(index.search(query).rows.map(({ id }) => id)).toEqual(ids);
});

// Folders 4 and 6 share a name, so the path of 4 carries its id.
it("returns a path for every folder that leads to it", () => {
  for (const id of [1, 4, 6]) expect(index.search(index.path(id)).rows.every(({ parent }) => parent === id)).toBe(true);
  expect([7, 1, 4].map((id) => index.path(id))).toEqual(["/", "/Umzug\\/Behörden/", "/Rezepte (#4)/"]);
});
