import { expect, test } from "vitest";
import { compareVersions } from "./compare-versions.ts";

test.each([
  ["6.0.2", "6.0.10", 1],
  ["2.0", "1.9.9", -1],
  ["1.0", "1.0.0", 0],
  ["1.x", "1.0", 0],
  ["", "1", 1],
  [undefined, "2b", 1],
  ["2", "2b", 0],
])("compares %s with %s as %i", (current, latest, result) => {
  expect(compareVersions(current, latest)).toBe(result);
});
