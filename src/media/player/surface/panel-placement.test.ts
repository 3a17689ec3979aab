import { describe, expect, it } from "vitest";
import { avoidObstacles, firstPlacement, hasRoom, parsePlacement, withMinimumSize } from "./panel-placement.ts";

const area = { x: 0, y: 0, width: 1000, height: 800 };
const sizes = { minWidth: 240, minHeight: 160 };
const box = (x: number, y: number, width: number, height: number) => ({ x, y, width, height });

describe("position of the floating player", () => {
  it("accepts only complete positions from the device", () => {
    const stored = [box(-40, 5, 300, 200), box(0, 0, 0, 200), { ...box(0, 0, 9, 9), x: "1" }, [], null];
    expect(stored.map((value) => parsePlacement(JSON.stringify(value)))).toEqual([stored[0], null, null, null, null]);
    expect(parsePlacement(null)).toBeNull();
  });

  it("starts at the lower right, showing the whole picture", () => {
    expect(firstPlacement(sizes, area)).toEqual(box(628, 540, 356, 204));
    expect(firstPlacement({ ...sizes, ratio: 16 / 9 }, area)).toEqual(box(628, 500, 356, 244));
    expect(withMinimumSize(box(5, 5, 100, 100), sizes)).toEqual(box(5, 5, 240, 204));
    expect(withMinimumSize(box(5, 5, 300, 400), { ...sizes, fixedHeight: 152 })).toEqual(box(5, 5, 300, 196));
  });

  it("needs room for its minimum size", () => {
    expect([263, 264].map((width) => hasRoom(sizes, { ...area, width }))).toEqual([false, true]);
    expect([227, 228].map((height) => hasRoom(sizes, { ...area, height }))).toEqual([false, true]);
  });

  it.each([
    ["keeps a position where nothing is covered", box(100, 100, 300, 200), [box(500, 100, 50, 50)], [100, 100]],
    ["moves the player back into the window", box(900, -50, 300, 200), [], [688, 12]],
    ["moves the player above the bar", box(628, 540, 356, 204), [box(120, 724, 760, 56)], [628, 512]],
    ["moves the player the shorter way", box(100, 100, 300, 200), [box(380, 0, 620, 800)], [72, 100]],
    ["keeps the position if the window is full", box(100, 100, 300, 200), [box(0, 0, 1000, 800)], [100, 100]],
    [
      "covers the smaller of two obstacles",
      box(350, 300, 300, 200),
      [box(0, 0, 1000, 420), box(0, 700, 400, 100)],
      [350, 428],
    ],
  ] as const)("%s", (_name, wanted, obstacles, [x, y]) => {
    expect(avoidObstacles(wanted, obstacles, area)).toMatchObject({ x, y });
  });
});
