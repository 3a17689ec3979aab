/*
 * Pins the scroll and visibility arithmetic of the path row with worked numbers, including clamped
 * results and inputs that aren't numbers.
 */
import { expect, it } from "vitest";
import {
  dragScrollPosition,
  edgeAutoScrollStep,
  isHorizontalDrag,
  scrollToReveal,
  shouldHideForVisibility,
  visibleFraction,
} from "./path-geometry.ts";

it("recognizes a horizontal drag, and moves the row with it", () => {
  const drags = [
    [6, 5],
    [-6, 5],
    [5, 0],
    [8, -8],
    [Number.NaN, 0],
  ] as const;
  expect(drags.map(([dx, dy]) => isHorizontalDrag(dx, dy))).toEqual([true, true, false, false, false]);
  // Dragging back to 90 would give 60, but the row can't scroll past 55.
  expect([150, 90, 400, Number.NaN].map((pointer) => dragScrollPosition(50, 100, pointer, 55))).toEqual([0, 55, 0, 0]);
});

it.each([
  [150, 0],
  [100, -18],
  [60, -18],
  [126, -9],
  [174, 9],
  [400, 18],
])("scrolls automatically with the pointer at %d", (position, step) => {
  // The zone of 52 shrinks to 50, half the row, so that both ends never overlap. At 126 the depth
  // is 24, and 18 * 24 / 50 rounds to 9.
  expect(edgeAutoScrollStep(position, 100, 200, 52)).toBe(step);
});

it("prefers the start of an item when revealing it", () => {
  const reveal = (start: number, end: number, scroll = 50) => scrollToReveal([start, end], [0, 100], scroll, 200);
  // The last item is longer than the view: its start is 6 short of the margin, so 50 becomes 44
  // and its end stays hidden.
  expect([reveal(20, 40), reveal(0, 20), reveal(80, 120), reveal(-90, 20), reveal(2, 300)]).toEqual([
    50, 42, 78, 0, 44,
  ]);
  expect(reveal(150, 400)).toBe(200);
  expect(reveal(20, 20, 900)).toBe(200);
});

it("hides an item that is almost invisible, and shows it again slightly later", () => {
  const box = (left: number, right: number) => ({ left, right, top: 0, bottom: 20 });
  const fraction = (left: number) => visibleFraction(box(left, left + 100), box(0, 200), box(0, 1000));
  expect([fraction(50), fraction(150), fraction(300), visibleFraction(box(5, 5), box(0, 9), box(0, 9))]).toEqual([
    1, 0.5, 0, 0,
  ]);
  expect([0.41, 0.4, Number.NaN].map((share) => shouldHideForVisibility(share))).toEqual([false, true, false]);
  // Between 0.4 and 0.6 the previous state decides, as it does for NaN.
  expect([0.59, 0.6, Number.NaN].map((share) => shouldHideForVisibility(share, true))).toEqual([true, false, true]);
});
