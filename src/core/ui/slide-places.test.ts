import { expect, it } from "vitest";
import { placeAfterKey, placeAt, placeOf } from "./slide-places.ts";

const LINE = { columns: 5, rows: 1 };
const GRID = { columns: 3, rows: 4 };

it("parses places, and uses the nearest one for values outside the range", () => {
  const read = (value: string | number, size = GRID) => Object.values(placeOf(value, size));
  expect([read("2,3"), read("7,-1"), read("x"), read(""), read("1", LINE), read(2.6, LINE), read(99, LINE)]).toEqual([
    [2, 3],
    [2, 0],
    [0, 0],
    [0, 0],
    [1, 0],
    [3, 0],
    [4, 0],
  ]);
});

it.each([
  // On a line, up increases the value; in a grid, it moves to the row above. Rows are numbered continuously.
  ["ArrowUp", LINE, [1, 0], [2, 0]],
  ["ArrowLeft", LINE, [0, 0], [0, 0]],
  ["End", LINE, [1, 0], [4, 0]],
  ["ArrowUp", GRID, [1, 2], [1, 1]],
  ["ArrowUp", GRID, [1, 0], [1, 0]],
  ["ArrowDown", GRID, [2, 3], [2, 3]],
  ["ArrowRight", GRID, [2, 0], [0, 1]],
  ["ArrowRight", GRID, [2, 3], [2, 3]],
  ["Home", GRID, [1, 2], [0, 0]],
  ["End", { columns: 1, rows: 3 }, [0, 0], [0, 2]],
  ["ArrowDown", { columns: 1, rows: 3 }, [0, 0], [0, 1]],
] as const)("follows %s", (key, size, [column, row], expected) => {
  expect(Object.values(placeAfterKey(key, { column, row }, size)!)).toEqual(expected);
});

it("finds the place under the pointer", () => {
  // A knob of 16 on a line of 116 with 101 places, the background of one of three options, and one half of a switch
  const cases = [
    [8, 116, 16, 101, 0],
    [-50, 116, 16, 101, 0],
    [58, 116, 16, 101, 50],
    [116, 116, 16, 101, 100],
    [99, 300, 100, 3, 0],
    [101, 300, 100, 3, 1],
    [299, 300, 100, 3, 2],
    [18, 38, 46, 2, 0],
    [20, 38, 46, 2, 1],
    [20, 38, 38, 1, 0],
  ];
  for (const [offset, length, handle, count, expected] of cases) {
    expect(placeAt(offset!, length!, handle!, count!)).toBe(expected);
  }
});
