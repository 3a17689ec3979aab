/*
 * Feeds short series of wheel movements to a new WheelAxis and checks only the direction it
 * returns for the last one.
 */
import { expect, it } from "vitest";
import { WheelAxis } from "./wheel-axis.ts";

// Each movement is x, y and a time in milliseconds. Where small movements add up, each [8, 1]
// exceeds the limit by 8 - 2 * 1 = 6; with decay the sum goes 6, 10.9, 14.9 and passes 12 at the
// third.
it.each([
  ["starts sideways only if that is clear", [[10, 2, 0]], "x"],
  ["otherwise starts vertically", [[10, 7, 0]], "y"],
  [
    "keeps its direction despite a little drift",
    [
      [10, 2, 0],
      [5, 12, 16],
      [3, 10, 32],
    ],
    "x",
  ],
  [
    "changes direction with a clear movement",
    [
      [10, 2, 0],
      [1, 30, 16],
    ],
    "y",
  ],
  [
    "changes direction when small movements add up",
    [
      [2, 10, 0],
      [8, 1, 16],
      [8, 1, 32],
      [8, 1, 48],
    ],
    "x",
  ],
  [
    "forgets movements that are reversed",
    [
      [2, 10, 0],
      [8, 1, 16],
      [-8, 1, 32],
      [8, 1, 48],
    ],
    "y",
  ],
  [
    "starts again after a pause",
    [
      [10, 2, 0],
      [1, 5, 181],
    ],
    "y",
  ],
] as const)("a gesture %s", (_name, movements, axis) => {
  const wheel = new WheelAxis();
  expect(movements.map(([x, y, now]) => wheel.of(x, y, now)).at(-1)).toBe(axis);
});
