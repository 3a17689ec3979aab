import { expect, it } from "vitest";
import { placeTooltip } from "./tooltip-placement.ts";

it("places the tooltip where there is room", () => {
  const window = { width: 1000, height: 800 };
  const tooltip = { width: 300, height: 30 };
  const anchor = (middle: number, top: number) => ({ left: middle - 10, top, width: 20, height: 20 });
  const place = (middle: number, top: number, preferAbove = false) =>
    Object.values(placeTooltip(anchor(middle, top), tooltip, window, preferAbove));
  expect(place(500, 100)).toEqual([350, 131, 150, false]);
  expect(place(500, 100, true)).toEqual([350, 59, 150, true]);
  expect(place(20, 100)).toEqual([8, 131, 12, false]);
  expect(place(998, 100)).toEqual([692, 131, 290, false]);
  expect(place(500, 40, true)).toEqual([350, 71, 150, false]);
  expect(place(500, 740)).toEqual([350, 699, 150, true]);
});
