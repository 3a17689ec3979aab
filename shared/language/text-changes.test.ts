import { expect, test } from "vitest";
import { applyTextChange, moveCaret } from "./text-changes.ts";

test.each([
  ["in different places", "one two", "zero one two", "one two three", "zero one two three"],
  ["in the same place", "one", "one two", "one three", "one three two"],
  ["in an empty text", "", "two", "three", "three two"],
  ["one change continues the other", "one", "one two three", "one two", "one two three"],
  ["both delete text", "a b c d", "a d", "a b d", "a d"],
  ["next to each other", "one two", "one2 two", "one two2", "one2 two2"],
  ["deleted next to added text", "one two", "one", "one two three", "one three"],
  ["the same word", "one", "ones", "once", undefined],
  ["without spaces", "日本", "日本語", "新日本", "新日本語"],
  ["emoji", "😀 a", "😁 a", "😀 a b", "😁 a b"],
])("merges two changes of a text: %s", (_, before, after, target, merged) => {
  expect(applyTextChange(before, after, target)).toBe(merged);
});

test.each([
  ["one|", "one two", "one| two"],
  ["one| two", "zero one two", "zero one| two"],
  ["|one", "zero one", "zero |one"],
  ["one two|", "one", "one|"],
])("keeps the caret of %j at its word in %j", (before, after, moved) => {
  const offset = moveCaret(before.replace("|", ""), after, before.indexOf("|"));
  expect(`${after.slice(0, offset)}|${after.slice(offset)}`).toBe(moved);
});
