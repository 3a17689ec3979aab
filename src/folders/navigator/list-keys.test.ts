/*
 * Checks where a key leads from no selection, the first row and the last row of a three-row list,
 * with and without wrapping.
 */
import { expect, it } from "vitest";
import { nextListIndexForKey } from "./list-keys.ts";

it.each<[key: string, atNothing: number, atFirst: number, atLast: number, wrapping: [atFirst: number, atLast: number]]>(
  [
    ["Home", 0, 0, 0, [0, 0]],
    ["End", 2, 2, 2, [2, 2]],
    ["ArrowDown", 0, 1, 2, [1, 0]],
    ["ArrowUp", 2, 0, 1, [2, 1]],
    ["a", -1, 0, 2, [0, 2]],
  ],
)("%s moves through a list of three", (key, atNothing, atFirst, atLast, wrapping) => {
  const next = (index: number, wrap?: boolean) => nextListIndexForKey(key, index, 3, wrap);
  expect([next(-1), next(0), next(2)]).toEqual([atNothing, atFirst, atLast]);
  expect([next(0, true), next(2, true)]).toEqual(wrapping);
  // An empty list has no row to move to, so even Home and End give -1.
  expect(nextListIndexForKey(key, 0, 0)).toBe(-1);
});
