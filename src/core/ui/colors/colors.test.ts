/*
 * Checks color parsing and conversion with fixed values. Unusable text must give a fallback, and
 * numbers must stay in range. The second test takes colors from hex to hue, saturation and value
 * and back, so a loss in either direction shows.
 */
import { expect, it } from "vitest";
import { clampNumber, type Hsv, hexToRgb, hsvToRgb, normalizePickerColor, rgbToHex, rgbToHsv } from "./colors.ts";

it("parses colors and numbers, or returns the fallback", () => {
  expect([" #ABCDEF ", "red", "#fff", null].map((text) => normalizePickerColor(text, "#000000"))).toEqual(
    ["#abcdef", "#000000", "#000000", "#000000"], //
  );
  // The text is replaced by the default color #272727, and hexadecimal 27 is 39.
  expect(hexToRgb("no color")).toEqual({ r: 39, g: 39, b: 39 });
  expect(rgbToHex({ r: 255.4, g: -3, b: 16 })).toBe("#ff0010");
  // `Number` turns "" and null into 0, so only "x" uses its fallback of 5.
  expect(
    [
      ["", 5],
      ["x", 5],
      [null, 5],
      [7.5, 0],
      [200, 0],
    ].map(([value, fallback]) => clampNumber(value, 0, 100, fallback as number)),
  ).toEqual(
    [0, 5, 0, 7.5, 100], //
  );
});

it("converts between RGB and hue, saturation and value", () => {
  const cases: [string, Hsv][] = [
    ["#ff0000", { h: 0, s: 1, v: 1 }],
    ["#ffff00", { h: 60, s: 1, v: 1 }],
    ["#00ff00", { h: 120, s: 1, v: 1 }],
    ["#00ffff", { h: 180, s: 1, v: 1 }],
    ["#0000ff", { h: 240, s: 1, v: 1 }],
    ["#ff0080", { h: 329.9, s: 1, v: 1 }],
    ["#000000", { h: 0, s: 0, v: 0 }],
    ["#808080", { h: 0, s: 0, v: 0.502 }],
    ["#336699", { h: 210, s: 0.667, v: 0.6 }],
  ];
  for (const [color, hsv] of cases) {
    const read = rgbToHsv(hexToRgb(color));
    for (const key of ["h", "s", "v"] as const) expect(read[key], color).toBeCloseTo(hsv[key], key === "h" ? 1 : 3);
    expect(rgbToHex(hsvToRgb(read))).toBe(color);
  }
  // The hue -30 wraps to 330, while the saturation 1.5 is cut to 1.
  expect(hsvToRgb({ h: -30, s: 1.5, v: 1 })).toEqual(hsvToRgb({ h: 330, s: 1, v: 1 }));
});
