import { expect, it } from "vitest";
import { mergeAreas } from "./merge-areas.ts";

it("rejects a name that is defined in two areas, both at run time and by its type", () => {
  const merged = mergeAreas({ one: 1, two: "2" }, {}, { three: true });
  expect(merged.two + merged.three).toBe("2true");
  expect(() => {
    const twice: { "in two areas": "one" } = mergeAreas({ one: 1 }, { two: 2 }, { one: 3 });
    return twice;
  }).toThrow('"one"');
});
