/*
 * Each case gives a text with the caret as "|", the changed text, and the changed text with the
 * caret where it's expected.
 */
import { expect, test } from "vitest";
import { moveCaret } from "./text-changes.ts";

test.each([
  ["one|", "one two", "one| two"],
  ["one| two", "zero one two", "zero one| two"],
  ["|one", "zero one", "zero |one"],
  ["one two|", "one", "one|"],
])("keeps the caret of %j at its word in %j", (before, after, moved) => {
  const offset = moveCaret(before.replace("|", ""), after, before.indexOf("|"));
  expect(`${after.slice(0, offset)}|${after.slice(offset)}`).toBe(moved);
});
