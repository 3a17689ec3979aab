import { expect, it } from "vitest";
import { compareDottedVersions, parseVersionLogMessage } from "./release-notes.ts";

it.each([
  ["6.0.2", "6.0.10", -1],
  ["6.0", "6.0.0", 0],
  ["", "0", 0],
  ["7", "6.9.9", 1],
  ["6.0.2-beta", "6.0.2", 0],
])("compares %s with %s", (a, b, result) => expect(compareDottedVersions(a, b)).toBe(result));

it.each([
  [
    "Faster sync. -New- Tags in search. -Fix- Crash on start",
    [":Faster sync.", "New:Tags in search.", "Fix:Crash on start"],
  ],
  // A kind only starts a part after a space, and needs its own text.
  ["-New- -Fix- Done", ["New:-Fix- Done"]],
  ["built-in -Fix- x", [":built-in", "Fix:x"]],
  ["- New -\n two words", ["New:two words"]],
  ["-New-", []],
  [undefined, [":"]],
])("splits %j", (text, parts) => {
  expect(parseVersionLogMessage(text).map(({ message, type }) => `${type}:${message}`)).toEqual(parts);
});
