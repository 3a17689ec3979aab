import { expect, test } from "vitest";
import { joinDocumentRows, payloadBytes, splitDocumentRows, storedRowThresholds } from "./document-rows.ts";
import type { DocumentSection, DocumentValue } from "./document-value.ts";

const documentOf = (...sections: DocumentSection[]): DocumentValue => ({ title: "t", sections });
const paragraph = (text: string, id = "p"): DocumentSection => ({ id, type: "paragraph", text });
const lengths = (value: DocumentValue) =>
  splitDocumentRows(value).map(({ payload }) =>
    payload.parts.reduce((sum, part) => sum + part.text.length + +part.end, 0),
  );

test("splits long texts, but never an emoji", () => {
  expect(lengths(documentOf(paragraph("a".repeat(5000))))).toEqual([2048, 2953]);
  expect(lengths(documentOf(paragraph(`${"a".repeat(2047)}😀${"b".repeat(3000)}`)))).toEqual([2047, 3003]);
  const [row] = splitDocumentRows(documentOf(paragraph("")));
  expect(row!.payload).toEqual({ type: "paragraph", parts: [{ id: "text", text: "", checked: false, end: true }] });
});

test("an edit only changes the rows around it", () => {
  const text = Array.from({ length: 1500 }, (_, index) => `${1000 + index}`).join("");
  const rows = splitDocumentRows(documentOf(paragraph(text)));
  expect(rows).toHaveLength(2);
  const changedRows = (changed: DocumentSection) => {
    const cut = splitDocumentRows(documentOf(changed), rows);
    expect(joinDocumentRows("t", cut)).toEqual(documentOf(changed));
    expect(cut.map((row) => row.id)).toEqual(rows.map((row) => row.id));
    return cut.map((row, index) => JSON.stringify(row.payload) !== JSON.stringify(rows[index]!.payload));
  };
  expect(changedRows(paragraph(`x${text}`))).toEqual([true, false]);
  // An insertion at the border of two rows doesn't create a tiny row.
  expect(changedRows(paragraph(`${text.slice(0, 2048)}x${text.slice(2048)}`))).toEqual([false, true]);
  expect(changedRows(paragraph(`${text}x`))).toEqual([false, true]);
  expect(changedRows({ id: "p", type: "quote", text })).toEqual([true, true]);
});

test("stored rows have limited sizes, and restore lists and cards", () => {
  const items = Array.from({ length: 3000 }, (_, index) => ({
    id: `i${index}`,
    text: "ä\n😀",
    checked: index % 3 === 0,
  }));
  const value = documentOf(
    { id: "l", type: "list", style: "checklist", items },
    { id: "b", type: "bookmark", bookmarkId: 7, title: "", url: "https://example.org" },
    paragraph("\u0001".repeat(9000)),
  );
  const rows = splitDocumentRows(value, [], storedRowThresholds);
  for (const [index, row] of rows.entries()) {
    const isLast = rows[index + 1]?.sectionId !== row.sectionId;
    expect(payloadBytes(row.payload)).toBeLessThanOrEqual(isLast ? 32768 : 16384);
  }
  expect(JSON.stringify(joinDocumentRows("t", rows))).toBe(JSON.stringify(value));
  const card = rows.find((row) => row.sectionId === "b")!;
  const other = { ...card, id: "x", payload: { ...card.payload, bookmarkId: 8 } };
  expect(() => joinDocumentRows("t", [card, other])).toThrow();
});

test.each([
  [1, 2, 4, false],
  [2, 3, 4, false],
  [3, 2, 5, false],
  [2, 3, 5, true],
])("the thresholds %i, %i, %i are valid: %s", (min, target, max, areSound) => {
  const cut = () => splitDocumentRows(documentOf(paragraph("")), [], { min, target, max, bytes: false });
  if (areSound) expect(cut).not.toThrow();
  else expect(cut).toThrow("Use positive thresholds with min <= target <= max and max >= 2 * target - 1.");
});
