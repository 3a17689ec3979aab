import { expect, it } from "vitest";
import { clampStackPercent, normalizeStackHexColor, stackHexToRgb, stackTintColor } from "./list-colors.ts";

it.each([
  [" #ABCDEF ", "#abcdef"],
  ["#abc", "none"],
  ["abcdef", "none"],
  ["#abcdeg", "none"],
  [undefined, "none"],
])("reads %j as %s", (value, color) => {
  expect(normalizeStackHexColor(value, "none")).toBe(color);
});

it("limits percentages to 0–100, and uses 100 for invalid ones", () => {
  expect([150, -5, "all", 42.9, undefined].map(clampStackPercent)).toEqual([100, 0, 100, 42, 100]);
});

it.each([
  ["#ffffff", "rgba(181.844262,181.844262,181.844262,0.2)"],
  ["#000000", "rgba(70.833333,70.833333,70.833333,0.2)"],
  ["#c81e1e", "rgba(215.277778,92.5,92.5,0.2)"],
  ["#808080", "rgba(91.278689,91.278689,91.278689,0.2)"],
])("tints fields on %s", (hex, tint) => {
  expect(stackTintColor(stackHexToRgb(hex))).toBe(tint);
});
