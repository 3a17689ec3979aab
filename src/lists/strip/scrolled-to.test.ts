import { expect, it } from "vitest";
import { scrolledTo } from "./scrolled-to.ts";

it("moves only lists that are taller than the window", () => {
  const cases: [top: number, scrolledBy: number, height: number, expected: number][] = [
    [0, 50, 700, 0],
    [0, 50, 760, 0],
    [0, 50, 960, 50],
    [180, 50, 960, 200],
    [200, -30, 960, 170],
    [10, -30, 960, 0],
    [180, 50, 700, 0],
  ];
  for (const [top, by, height, expected] of cases) expect(scrolledTo(top, by, height, 760)).toBe(expected);
});
