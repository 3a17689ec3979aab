/*
 * Checks sortItems() by comparing the ids it returns with lists worked out by hand. One table
 * covers the modes that compare two records, in both directions, with items chosen to produce ties
 * and missing values. The similarity order has its own test, because there a place depends on the
 * items placed before.
 */
import { expect, it } from "vitest";
import { makeStackMap } from "../../../shared/bookmarks/placement.ts";
import { FOLDER, LINK, type StackRecord, TEXT_DOCUMENT } from "../../../shared/bookmarks/stack-record.ts";
import { type SortMode, sortItems } from "./sort-orders.ts";

type Fields = Partial<StackRecord>;

/**
 * Places run against the ids: item 1 has place 8 and item 5 has place 4. This shows whether equal
 * items follow their ids or, as for "type", their current places.
 */
const item = (stack_id: number, fields: Fields) =>
  ({ stack_id, parent_id: 1, order_id: 9 - stack_id, is_url: LINK, nickname: "", value: "", ...fields }) as StackRecord;

function idsSorted(items: readonly StackRecord[], mode: SortMode, isDescending: boolean): number[] {
  // Only direct children are sorted, but the map gets all items, because a folder's words come
  // from what is inside it.
  const folder = items.filter(({ parent_id }) => parent_id === 1);
  return sortItems(folder, mode, isDescending, makeStackMap(items)).map(({ stack_id }) => stack_id);
}

/**
 * Items 3 and 5 share a title, 1 and 5 a date. Item 4 has no date and counts as the oldest. Items
 * 1 and 4 aren't links, so they come last by URL, tags and keywords in both directions.
 */
const FOLDER_ITEMS = [
  item(1, { is_url: FOLDER, nickname: "Öfen", created: "2024-03-01 10:00:00" }),
  item(2, { nickname: "Zelte", value: "b.example", tags: "rain", created: "2024-03-01 09:00:00" }),
  item(3, { nickname: "apfel", value: "c.example", created: "2023-01-01 00:00:00", wordcloud: "tart" }),
  item(4, { is_url: TEXT_DOCUMENT, nickname: "Apfel" }),
  item(5, { nickname: "apfel", value: "a.example", tags: "autumn", created: "2024-03-01 10:00:00" }),
];

it.each<[SortMode, ascending: number[], descending: number[]]>([
  ["title", [3, 5, 4, 1, 2], [2, 1, 4, 3, 5]],
  ["url", [5, 2, 3, 1, 4], [3, 2, 5, 1, 4]],
  ["tags", [5, 2, 3, 1, 4], [3, 2, 5, 1, 4]],
  ["keywords", [3, 2, 5, 1, 4], [2, 5, 3, 1, 4]],
  ["created", [4, 3, 2, 1, 5], [1, 5, 2, 3, 4]],
  ["type", [5, 3, 2, 4, 1], [4, 1, 5, 3, 2]],
])("sorts by %s; equal items keep their order in both directions", (mode, ascending, descending) => {
  expect(idsSorted(FOLDER_ITEMS, mode, false)).toEqual(ascending);
  expect(idsSorted(FOLDER_ITEMS, mode, true)).toEqual(descending);
});

it("places items next to others on the same topic", () => {
  const two = [item(1, { nickname: "Rye bread" }), item(2, { nickname: "Night trains" })];
  expect(idsSorted(two, "algo", true)).toEqual([1, 2]);
  expect(idsSorted(two, "algo", false)).toEqual([2, 1]);

  const more = [
    ...two,
    // The first shares no word, the second one word with each of two others, the third most words with the second
    item(3, { nickname: "Owls" }),
    item(4, { nickname: "Bread, trains" }),
    item(5, { nickname: "Trains", tags: '"night"' }),
    // The topic of a folder depends on everything inside it.
    item(6, { is_url: FOLDER, nickname: "Rye bread" }),
    item(7, { is_url: FOLDER, parent_id: 6 }),
    item(8, { parent_id: 7, nickname: "Owls | forest" }),
  ];
  // Item 3 goes to the front, 4 before 1 as the first of two equal matches, and 5 before 2, with
  // which it shares two words. That gives 3, 4, 1, 5, 2. Folder 6 shares "owls" with item 3 and
  // goes before it; its own title doesn't count, or "bread" would match too.
  expect(idsSorted(more, "algo", true)).toEqual([6, 3, 4, 1, 5, 2]);
});
