import { expect, it } from "vitest";
import { scrollbarGeometry, scrollPositionOfThumb, thumbOffset } from "./scrollbar-geometry.ts";

it.each([
  // visible, scrollable, position, track: thumb, travel, offset, scrollable
  [800, 2000, 600, 780, [312, 468, 234, true]],
  [600, 60_000, 29_700, 300, [24, 276, 138, true]],
  [600, 601, 1, 300, [300, 0, 0, false]],
  [600, 602, 2, 300, [299, 1, 1, true]],
  [600, 20, 0, 300, [300, 0, 0, false]],
  [0, 0, 0, 0, [24, 0, 0, false]],
])("%d of %d at %d on a track of %d", (client, scroll, position, track, expected) => {
  const geometry = scrollbarGeometry(true, client, scroll, position, track);
  const { boolScrollable, intThumbSize, intThumbTravel } = geometry;
  expect([intThumbSize, intThumbTravel, thumbOffset(geometry), boolScrollable]).toEqual(expected);
});

it("scrolls to the position of the thumb, but not beyond the end of the track", () => {
  const geometry = scrollbarGeometry(true, 800, 2000, 0, 780);
  expect([-5, 234, 999].map((offset) => scrollPositionOfThumb(offset, geometry))).toEqual([0, 600, 1200]);
  expect(scrollPositionOfThumb(5, scrollbarGeometry(true, 800, 800, 0, 780))).toBe(0);
});
