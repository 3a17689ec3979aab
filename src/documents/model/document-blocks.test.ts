import { expect, test } from "vitest";
import {
  defaultDocumentBlocks,
  fitDocumentBlocks,
  normalizeDocumentValue,
  validateDocumentBlocks,
  withSectionIds,
} from "./document-blocks.ts";

const paragraph = { type: "paragraph", text: "a" } as const;
const card = { type: "bookmark", bookmarkId: 3, title: "", url: "https://example.org" };
const list = { type: "list", style: "checklist", items: [{ text: "a", checked: true }] };

test.each([
  ["no blocks", [], "document"],
  ["too many blocks", Array(10_001).fill(paragraph), "document"],
  ["an unknown type", [{ type: "title", text: "a" }], "text"],
  ["a list without a style", [{ type: "list", text: "a" }], "list"],
  ["an empty list", [{ ...list, items: [] }], "list"],
  ["a checkbox state that is a string", [{ ...list, items: [{ text: "a", checked: "true" }] }], "document list item."],
  ["a card without any content", [{ ...card, bookmarkId: 0 }], "document bookmark."],
  ["an incomplete card", [{ ...card, bookmarkId: 2.5 }], "document bookmark."],
  ["a card without an address", [{ ...card, url: "" }], "document bookmark."],
])("refuses %s", (_, blocks, message) => {
  expect(() => validateDocumentBlocks({ version: 1, blocks })).toThrow(message);
});

test("keeps only the fields of a document", () => {
  expect(() => validateDocumentBlocks({ version: "1", blocks: [paragraph] })).toThrow();
  expect(validateDocumentBlocks({ version: 1, blocks: Array(10_000).fill(paragraph) }).blocks).toHaveLength(10_000);
  const blocks = [{ ...card, id: "x", reference: "y" }, list];
  expect(validateDocumentBlocks(JSON.stringify({ version: 1, blocks }))).toEqual({ version: 1, blocks: [card, list] });
});

test("sorts fields, and doesn't change what was already validated", () => {
  const value = { title: "t", sections: [{ text: "a", type: "paragraph", id: "x" } as const] };
  const normalized = normalizeDocumentValue(value);
  expect(JSON.stringify(normalized.sections)).toBe('[{"id":"x","type":"paragraph","text":"a"}]');
  expect(normalizeDocumentValue(normalized).sections[0]).toBe(normalized.sections[0]);
  const [section] = withSectionIds(defaultDocumentBlocks().blocks, () => "new");
  expect(section).toEqual({ id: "new", type: "paragraph", text: "" });
});

test("accepts as much as fits", () => {
  const fitText = (text: string, most: number) =>
    fitDocumentBlocks([{ type: "paragraph", text }], ([block]) => {
      expect(block).not.toHaveProperty("text", "");
      return block && "text" in block && block.text.length <= most ? block.text : undefined;
    });
  expect(fitText("abcdefghij", 20)).toBe("abcdefghij");
  expect(fitText("abcdefghij", 6)).toBe("abcdef");
  expect(fitText("a😀", 2)).toBe("a");
  expect(fitText("ab", 0)).toBeUndefined();
});
