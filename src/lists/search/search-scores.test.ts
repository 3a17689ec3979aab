import { describe, expect, it } from "vitest";
import { makeStackMap } from "../../../shared/bookmarks/placement.ts";
import { FOLDER, LINK, type StackRecord, TEXT_DOCUMENT } from "../../../shared/bookmarks/stack-record.ts";
import { parseSearchQuery } from "./search-query.ts";
import { countOccurrences, scoreSearchQuery } from "./search-scores.ts";

let lastId = 0;
const item = (fields: Partial<StackRecord>) =>
  ({ stack_id: ++lastId, parent_id: 0, order_id: lastId, is_url: LINK, value: "", ...fields }) as StackRecord;

/** Returns the names of the results, with their points. */
function search(query: string, items: readonly StackRecord[]): string {
  const names = new Map(items.map(({ nickname, stack_id, title }) => [String(stack_id), nickname || title]));
  const results = scoreSearchQuery(query, makeStackMap(items));
  return results.map(({ points, stack_id }) => `${names.get(stack_id)} ${points}`).join(", ");
}

it.each([
  ["cake", "cake", []],
  ["  cake   tray ", "cake tray", []],
  ["tags:baking,quick cake", "cake", ["baking", "quick"]],
  ["cake TAGS:Hearts|slow", "cake", ["❤️", "slow"]],
  ["tags:❤", "", ["❤️"]],
  ['tags:"to read",x y tags:`a tags:b`', "y", ["to read", "x", "a tags:b"]],
  ["hashtags:x", "hashtags:x", []],
  ["tags: cake", "tags: cake", []],
])("parses the tags in %j", (text, searchText, tagFilters) => {
  expect(parseSearchQuery(text)).toEqual({ searchText, tagFilters, hasTagsFilter: false, noTagsFilter: false });
});

it("parses whether results must have tags", () => {
  expect(parseSearchQuery("HAS:tag cake")).toMatchObject({ searchText: "cake", hasTagsFilter: true });
  expect(parseSearchQuery("cake no:tags")).toMatchObject({ searchText: "cake", noTagsFilter: true });
  expect(parseSearchQuery("casino:tags no:tagsale")).toMatchObject({ hasTagsFilter: false, noTagsFilter: false });
});

it("counts all occurrences of a text, including overlapping ones", () => {
  expect([countOccurrences("aa", "aaaa"), countOccurrences("b", "aaaa"), countOccurrences("", "aaaa")]).toEqual([
    3, 0, 0,
  ]);
});

describe("ranking", () => {
  const cake = item({ nickname: "Cake recipes", title: "Best cake recipe: chocolate cake", tags: "baking" });
  const tray = item({
    nickname: "Plum tray",
    notes: "cake for Sunday",
    tags: '"hearts" quick',
    value: "https://plum.example/",
  });
  const heart = item({ nickname: "Valentine", tags: "❤️" });
  const plain = item({ nickname: "Ab initio", parent_id: 7 });
  const note = item({ nickname: "Letter about us", is_url: TEXT_DOCUMENT, value: "cake" });
  const items = [
    ...[cake, tray, heart, plain, note],
    item({ nickname: "Cake", is_url: FOLDER, tags: "baking" }),
    item({ nickname: "Cake shortcut", parent_id: -1 }),
  ];

  it.each([
    // 40 for the name, and 20 for each of two matches in the title
    ["cake", "Cake recipes 80, Plum tray 2"],
    ["CAKE tray", "Cake recipes 80, Plum tray 42"],
    ["cake-tray", "Cake recipes 80, Plum tray 42"],
    // Items that don't match the first word are left out
    ["tray cake", "Plum tray 42"],
    ["cake nothing tray", "Cake recipes 80, Plum tray 42"],
    ["#baking", "Cake recipes 100"],
    ["# cake", "Cake recipes 80, Plum tray 2"],
    ["#", ""],
    ["-", ""],
    ["", ""],
    ["tags:baking", "Cake recipes 50"],
    ["cake tags:baking", "Cake recipes 80"],
    ["tags:heart", "Plum tray 50, Valentine 50"],
    ["heart", "Plum tray 50, Valentine 50"],
    ["has:tags", "Cake recipes 50, Plum tray 50, Valentine 50"],
    ["no:tags", "Ab initio 50, Letter about us 50"],
    ["no:tags tags:baking", ""],
    // Short texts count twice at the beginning of a field
    ["ab", "Ab initio 80, Letter about us 40"],
    ["#q", "Plum tray 200"],
  ])("%j finds %j", (query, found) => {
    expect(search(query, items)).toBe(found);
  });

  it("returns the previous list if the results are the same", () => {
    const tree = makeStackMap(items);
    const before = scoreSearchQuery("cake", tree);
    cake.notes = "cake";
    expect(scoreSearchQuery("cake", tree, before)).toBe(before);
    tray.value = "https://prune.example/";
    expect(scoreSearchQuery("cake", tree, before)).not.toBe(before);
  });
});
