import { expect, it } from "vitest";
import {
  appendTag,
  EMOJI_TAGS,
  emojiForTag,
  mediaPlayerTagOf,
  replaceTagAtCaret,
  tagMatchesPrefix,
  tagOrEmoji,
  tagTokenAtCaret,
  tagTokenKeys,
  tokenizeTags,
  uniqueTagTokens,
} from "./tag-text.ts";

it("splits a text into tags, keeping quoted ones together", () => {
  const cases: [text: string, tags: string[]][] = [
    ["a, b;c|d", ["a", "b", "c", "d"]],
    ['"a, b" news', ["a, b", "news"]],
    ["`to read` it's", ["to read", "it's"]],
    ["`not closed, at all", ["not closed, at all"]],
    ['"a \\"b\\" \\\\ \\n"', ['a "b" \\ \\n']],
    ['" " , ""', []],
    ["News news", ["News", "news"]],
  ];
  for (const [text, tags] of cases) expect(tagTokenKeys(text)).toEqual(tags);
  expect(tokenizeTags('x "A, \\"b"')[1]).toEqual({ value: 'A, "b', key: 'a, "b', start: 2, end: 10, quote: '"' });
  expect(uniqueTagTokens("news News x").map((token) => token.value)).toEqual(["news", "x"]);
});

it("recognizes words that stand for an emoji", () => {
  expect(["Flames", "\u{1F525}", "heart", "\u2764", "\u2764\uFE0F", "rocket"].map(emojiForTag)).toEqual([
    EMOJI_TAGS.fire,
    EMOJI_TAGS.fire,
    EMOJI_TAGS.heart,
    EMOJI_TAGS.heart,
    EMOJI_TAGS.heart,
    undefined,
  ]);
  expect(tagOrEmoji(" Rocket ")).toBe("rocket");
  const cases: [tag: string, prefix: string, matches: boolean][] = [
    [EMOJI_TAGS.lightning, "bo", true],
    ["hearts", "\u2764\uFE0F", true],
    ["Alpha", "AL", true],
    ["alpha", "bo", false],
    ["star", "bo", false],
  ];
  for (const [tag, prefix, matches] of cases) expect(tagMatchesPrefix(tag, prefix), tag).toBe(matches);
  const player = (mediaPlayerTag?: string) => mediaPlayerTagOf({ settings: { ui: { mediaPlayerTag } } });
  expect([player("fire"), player("rocket"), player(), mediaPlayerTagOf({})]).toEqual([
    "fire",
    "heart",
    "heart",
    "heart",
  ]);
});

it("finds the tag at the caret", () => {
  expect(tagTokenAtCaret("one two", 5)).toMatchObject({ value: "two", start: 4 });
  expect(tagTokenAtCaret("one  two", 4)).toEqual({ value: "", key: "", start: 4, end: 4, quote: "" });
  expect(tagTokenAtCaret("one", 99)).toMatchObject({ value: "one" });
});

it("adds tags with quotes if necessary, and never twice", () => {
  // "^" marks the caret.
  const shown = ({ value, caret }: { value: string; caret: number }) =>
    `${value.slice(0, caret)}^${value.slice(caret)}`;
  const replacements: [text: string, tag: string, result: string][] = [
    ["alpha be^", "beta", "alpha beta^"],
    ["al^ , beta", "alpha", "alpha^ , beta"],
    ["one  ^  two", "to read", 'one "to read"^ two'],
    ["^", 'say "a\\b"', '"say \\"a\\\\b\\""^'],
    ["a News^", "news", "a News^"],
    ["a^ b", "  ", "a^ b"],
  ];
  for (const [text, tag, result] of replacements) {
    expect(shown(replaceTagAtCaret(text.replace("^", ""), tag, text.indexOf("^")))).toBe(result);
  }
  const additions: [text: string, tag: string, result: string][] = [
    ["", "a", "a^"],
    ["one two  ", "three", "one two three^"],
    ["one two ", "ONE", "one two ^"],
    ['one "to read', "three", 'one "to read" three^'],
  ];
  for (const [text, tag, result] of additions) expect(shown(appendTag(text, tag))).toBe(result);
});
