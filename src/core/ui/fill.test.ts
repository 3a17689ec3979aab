import { expect, it } from "vitest";
import { fill } from "./fill.ts";

it("inserts values as they are, each once", () => {
  expect(fill("{name} has {count} of {name}, {other}", { name: "$& {count} $1", count: 3 })).toBe(
    "$& {count} $1 has 3 of $& {count} $1, {other}",
  );
  expect(fill("Search $1 for $2", { 1: "{1}" })).toBe("Search {1} for $2");
  expect(fill("{toString}", {})).toBe("{toString}");
});
