import { expect, it } from "vitest";
import { EDITABLE_FIELDS } from "../protocol/index.ts";
import {
  assertBookmarkBatch,
  assertBookmarkFields,
  BookmarkStorageLimitError,
  isSaveChunkWithinLimit,
  sealedLimit,
  trimPageDataForSave,
  validateBookmarkField,
} from "./bookmark-field-rules.ts";
import { codePointLength, codePointSlice, cutToEncodedLength } from "./code-point-text.ts";
import { maxEncryptedChunkBytes, maxEncryptedFieldBytes } from "./field-size-limits.ts";

it("rejects texts that would be too long after encryption", () => {
  expect([maxEncryptedFieldBytes, maxEncryptedChunkBytes]).toEqual([49119, 3145698]);
  const cases: [field: string, value: unknown, fault: string | null][] = [
    ["notes", "n".repeat(49119), null],
    ["notes", "n".repeat(49120), "Bookmark notes is too long."],
    ["nickname", "ü".repeat(24560), "Bookmark nickname is too long."],
    ["wordcloud", "w".repeat(1095), null],
    ["wordcloud", "w".repeat(1500), "Bookmark wordcloud is too long."],
    ["icon", "i".repeat(200), null],
    ["icon", "i".repeat(201), "Bookmark icon is too long."],
    ["icon", "🔥", "Bookmark icon is too long."],
    ["description", 5, "Invalid bookmark description."],
    ["title", "a\ud800b", "Invalid bookmark title."],
    ["title", null, null],
    ["order_id", "x".repeat(99999), null],
  ];
  for (const [field, value, fault] of cases) expect(validateBookmarkField(field, value), field).toBe(fault);
  expect(() => assertBookmarkFields({ nickname: "fits", tags: 7, notes: 8 })).toThrow("Invalid bookmark tags.");
});

it("has a limit for every text of an item", () => {
  expect(EDITABLE_FIELDS.filter((field) => !sealedLimit(field))).toEqual([]);
});

it("checks records as they will be stored, and names the item and the field that are too large", () => {
  const sealed = { stack_id: 7, nickname: "s".repeat(65535), wordcloud: "w".repeat(1500), icon: "" };
  assertBookmarkBatch([sealed, { stack_id: 8, icon: `!${"i".repeat(199)}` }]);
  // The "!" that is put in front of an icon also needs space.
  const refuse = () => assertBookmarkBatch([sealed, { stack_id: 8, icon: "i".repeat(200) }]);
  expect(refuse).toThrow(BookmarkStorageLimitError);
  expect(refuse).toThrow(expect.objectContaining({ stackId: 8, field: "icon" }));
});

it("measures a chunk in its form encoding", () => {
  expect(isSaveChunkWithinLimit([])).toBe(true);
  const mixed = "a b+c/d=~*-._\"\\\n{é€🔥}'()!";
  const sent = (notes: string) => new URLSearchParams({ chunk: JSON.stringify([{ notes }]) }).toString().length;
  const room = 4194304 - sent(mixed);
  expect(isSaveChunkWithinLimit([{ notes: mixed + "n".repeat(room) }])).toBe(true);
  expect(isSaveChunkWithinLimit([{ notes: mixed + "n".repeat(room + 1) }])).toBe(false);
});

it("cuts texts between code points", () => {
  expect([codePointLength("a🔥é"), codePointLength(undefined)]).toEqual([3, 0]);
  const cuts: [text: string | null, max: number | string, start: string][] = [
    ["🔥bcd", "3", "🔥bc"],
    ["🔥bcd", 1, "🔥"],
    ["abc", 9, "abc"],
    ["abc", -2, ""],
    ["abc", "x", ""],
    [null, 3, ""],
  ];
  for (const [text, max, start] of cuts) expect(codePointSlice(text, max)).toBe(start);
  expect([2, 6, 7, 0].map((max) => cutToEncodedLength("aé", max))).toEqual(["a", "a", "aé", ""]);
  expect(() => cutToEncodedLength("\ud800", 9)).toThrow(URIError);
});

it("trims the data of a page, and drops duplicate and overlong words", () => {
  const words = Array.from({ length: 300 }, (_, index) => `word${index}`);
  const page = trimPageDataForSave({
    title: "🔥".repeat(600),
    metaDescription: "",
    largestText: "l".repeat(2000),
    metaKeywords: `a, b,,a,${"k".repeat(51)}`,
    text: [" one ", "one", "", "w".repeat(46), ...words],
    url: "kept",
  });
  expect(page).toMatchObject({
    title: "🔥".repeat(500),
    metaDescription: "l".repeat(1000),
    largestText: "l".repeat(1000),
    metaKeywords: "a,b",
    url: "kept",
  });
  expect(page.text.slice(0, 3)).toEqual(["one", "word0", "word1"]);
  expect(page.text.join(" ").length).toBeLessThanOrEqual(500);
  expect(page.text.join(" ").length).toBeGreaterThan(490);
  expect(trimPageDataForSave({ text: words.map((_, index) => String(index)) }).text).toHaveLength(100);
});
