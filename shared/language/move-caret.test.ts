/*
 * Checks where a caret goes when someone else changes the text: it stays beside its word, even if
 * that word is still being completed, as when "tw|" becomes "two|". Both texts show the caret as
 * "|", which is removed before the call.
 */
import { expect, test } from "vitest";
import { moveCaret } from "./move-caret.ts";

test.each([
  ["one|", "one two", "one| two"],
  ["one| two", "zero one two", "zero one| two"],
  ["|one", "zero one", "zero |one"],
  ["one two|", "one", "one|"],
  ["one two| three", "zero one two three four", "zero one two| three four"],
  ["one two|", "zero one two three", "zero one two| three"],
  ["one tw|", "one two three", "one two| three"],
  ["one |two three", "zero one new two three four", "zero one new |two three four"],
])("keeps the caret of %j at its word in %j", (before, after, moved) => {
  const offset = moveCaret(before.replace("|", ""), after, before.indexOf("|"));
  expect(`${after.slice(0, offset)}|${after.slice(offset)}`).toBe(moved);
});
