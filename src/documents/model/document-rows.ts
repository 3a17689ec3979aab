/**
 * The rows in which the server stores a document. Sections are split into pieces of limited size. Pieces that an edit
 * doesn't change keep their ids, so that a save only sends what has changed.
 */
import { commonEnds } from "../../../shared/language/index.ts";
import {
  type DocumentBookmarkSection,
  type DocumentListItem,
  type DocumentListSection,
  type DocumentListStyle,
  type DocumentSection,
  type DocumentSectionType,
  type DocumentTextSection,
  type DocumentTextType,
  type DocumentValue,
  newDocumentId,
} from "./document-value.ts";

/** A piece of a field: a text, the title or address of a card, or an item of a list */
export interface RowPart {
  readonly id: string;
  readonly text: string;
  readonly checked: boolean;
  /** Whether the field ends in this row */
  readonly end: boolean;
}

/** The part of a row that is stored, encrypted and measured, as JSON with the fields in this order */
export interface RowPayload {
  readonly type: DocumentSectionType;
  readonly style?: DocumentListStyle;
  readonly bookmarkId?: number;
  readonly parts: readonly RowPart[];
}

export interface DocumentRow {
  readonly id: string;
  readonly sectionId: string;
  /** Assigned by the server. Rows created here have none. */
  readonly revision?: number;
  readonly payload: RowPayload;
}

export interface SectionThresholds {
  readonly min: number;
  readonly target: number;
  readonly max: number;
  /** Whether sizes are stored bytes, or characters */
  readonly bytes: boolean;
}

const defaultRowThresholds: SectionThresholds = { min: 1024, target: 2048, max: 4096, bytes: false };
/** Used for all rows that are saved */
export const storedRowThresholds: SectionThresholds = { min: 8192, target: 16384, max: 32768, bytes: true };

interface Field {
  id: string;
  text: string;
  checked: boolean;
}

function fieldsOf(section: DocumentSection): readonly Field[] {
  if (section.type === "list") return section.items;
  if (section.type !== "bookmark") return [{ id: "text", text: section.text, checked: false }];
  return [
    { id: "title", text: section.title, checked: false },
    { id: "url", text: section.url, checked: false },
  ];
}

function payloadOf(section: DocumentSection, fields: readonly Field[], from: number, to: number): RowPayload {
  const parts: RowPart[] = [];
  let offset = 0;
  for (const { checked, id, text } of fields) {
    if (offset >= to) break;
    const next = offset + text.length + 1;
    if (next > from) {
      const piece = text.slice(Math.max(0, from - offset), Math.max(0, Math.min(text.length, to - offset)));
      parts.push({ id, text: piece, checked, end: to >= next });
    }
    offset = next;
  }
  return {
    type: section.type,
    ...(section.type === "list" && { style: section.style }),
    ...(section.type === "bookmark" && { bookmarkId: section.bookmarkId }),
    parts,
  };
}

const encoder = new TextEncoder();

/** The size of a row before encryption, in bytes */
export function payloadBytes(payload: RowPayload): number {
  return encoder.encode(JSON.stringify(payload)).length;
}

function rowText({ payload }: DocumentRow): string {
  return payload.parts.map(({ end, text }) => (end ? `${text}\n` : text)).join("");
}

function safeCut(text: string, at: number): number {
  return /^[\uD800-\uDBFF][\uDC00-\uDFFF]$/.test(text.slice(Math.max(0, at - 1), at + 1)) ? at - 1 : at;
}

function checkThresholds({ max, min, target }: SectionThresholds): void {
  const areWhole = [min, target, max].every(Number.isSafeInteger);
  if (!areWhole || min < 2 || min > target || target > max || 2 * target > max + 1) {
    throw new Error("Use positive thresholds with min <= target <= max and max >= 2 * target - 1.");
  }
}

function cutSection(
  section: DocumentSection,
  previous: readonly DocumentRow[],
  thresholds: SectionThresholds,
  newId: () => string,
): DocumentRow[] {
  const { bytes, max, min, target } = thresholds;
  const fields = fieldsOf(section);
  const text = fields.map((field) => `${field.text}\n`).join("");
  const oldTexts = previous.map(rowText);
  const oldText = oldTexts.join("");
  const lengthOf = (index: number) => oldTexts[index]!.length;
  const measure = (from: number, to: number) =>
    bytes ? payloadBytes(payloadOf(section, fields, from, to)) : to - from;

  // Keep the rows before and after the change.
  const common = commonEnds(text, oldText);
  let front = 0;
  let start = 0;
  while (front < previous.length && start + lengthOf(front) <= common.start) start += lengthOf(front++);
  let back = previous.length;
  let end = oldText.length;
  while (back > front && end - lengthOf(back - 1) >= oldText.length - common.end) end -= lengthOf(--back);
  const middleEnd = () => text.length - (oldText.length - end);
  const isChanged = front < back || text !== oldText;
  if (isChanged && middleEnd() - start < min && measure(start, middleEnd()) < min) {
    if (back < previous.length) end += lengthOf(back++);
    else if (front > 0) start -= lengthOf(--front);
  }

  const endOfRow = (from: number): number => {
    const rest = middleEnd() - from;
    if (rest <= max && measure(from, middleEnd()) <= max) return middleEnd();
    if (!bytes) return safeCut(text, from + target);
    let low = from + 1;
    let high = Math.min(middleEnd(), from + target);
    while (low < high) {
      const middle = Math.ceil((low + high) / 2);
      if (measure(from, middle) <= target) low = middle;
      else high = middle - 1;
    }
    const cut = safeCut(text, low);
    if (cut <= from) throw new Error("A section doesn't fit into rows of this size.");
    return cut;
  };

  const rows: DocumentRow[] = [];
  let position = 0;
  const add = (id: string, to: number) => {
    rows.push({ id, sectionId: section.id, payload: payloadOf(section, fields, position, to) });
    position = to;
  };
  for (let index = 0; index < front; index++) add(previous[index]!.id, position + lengthOf(index));
  for (let index = front; position < middleEnd(); index++) {
    add(index < back ? previous[index]!.id : newId(), endOfRow(position));
  }
  for (let index = back; index < previous.length; index++) add(previous[index]!.id, position + lengthOf(index));
  return rows;
}

const groups = new WeakMap<readonly DocumentRow[], ReadonlyMap<string, readonly DocumentRow[]>>();

/** The rows of each section, in order. Cached per array of rows, because the same one is used after every change. */
export function rowsBySection(rows: readonly DocumentRow[]): ReadonlyMap<string, readonly DocumentRow[]> {
  const known = groups.get(rows);
  if (known) return known;
  const sections = new Map<string, DocumentRow[]>();
  for (const row of rows) {
    const own = sections.get(row.sectionId);
    if (own) own.push(row);
    else sections.set(row.sectionId, [row]);
  }
  groups.set(rows, sections);
  return sections;
}

interface Cut {
  previous: readonly DocumentRow[];
  thresholds: SectionThresholds;
  rows: readonly DocumentRow[];
}

/** How sections were last split. After a change, only one section is new and has to be split again. */
const cuts = new WeakMap<DocumentSection, Cut>();

/** Splits a value into rows. Rows in `previous` keep their ids if the text allows it. */
export function splitDocumentRows(
  value: DocumentValue,
  previous: readonly DocumentRow[] = [],
  thresholds: SectionThresholds = defaultRowThresholds,
  newId: () => string = newDocumentId,
): DocumentRow[] {
  checkThresholds(thresholds);
  const known = rowsBySection(previous);
  return value.sections.flatMap((section) => {
    const old = known.get(section.id) ?? [];
    const last = cuts.get(section);
    const isSame =
      // Without previous rows, each split assigns new ids.
      old.length > 0 &&
      last?.thresholds === thresholds &&
      last.previous.length === old.length &&
      last.previous.every((row, index) => row === old[index]);
    if (isSame) return last.rows;
    const rows = cutSection(section, old, thresholds, newId);
    cuts.set(section, { previous: old, thresholds, rows });
    return rows;
  });
}

function joinBookmark(id: string, rows: readonly DocumentRow[]): DocumentBookmarkSection {
  const { bookmarkId } = rows[0]!.payload;
  const texts = { title: "", url: "" };
  for (const { payload } of rows) {
    if (payload.type !== "bookmark" || payload.bookmarkId !== bookmarkId) {
      throw new Error("A row of a document belongs to another bookmark.");
    }
    for (const part of payload.parts) {
      if (part.id !== "title" && part.id !== "url") throw new Error("A bookmark in a document has an unknown field.");
      texts[part.id] += part.text;
    }
  }
  return { id, type: "bookmark", bookmarkId: bookmarkId!, ...texts };
}

function joinList(id: string, rows: readonly DocumentRow[]): DocumentListSection {
  const items = new Map<string, DocumentListItem>();
  for (const part of rows.flatMap(({ payload }) => payload.parts)) {
    items.set(part.id, { id: part.id, text: (items.get(part.id)?.text ?? "") + part.text, checked: part.checked });
  }
  return { id, type: "list", style: rows[0]!.payload.style!, items: [...items.values()] };
}

function joinText(id: string, rows: readonly DocumentRow[]): DocumentTextSection {
  const text = rows.flatMap(({ payload }) => payload.parts.map((part) => part.text)).join("");
  return { id, type: rows[0]!.payload.type as DocumentTextType, text };
}

/** Builds the document from its rows. `known` can return a section that was already built from the same rows. */
export function joinDocumentRows(
  title: string,
  rows: readonly DocumentRow[],
  known?: (sectionId: string, rows: readonly DocumentRow[]) => DocumentSection | undefined,
): DocumentValue {
  const joins = { bookmark: joinBookmark, list: joinList };
  const sections = [...rowsBySection(rows)].map(([id, own]): DocumentSection => {
    const { type } = own[0]!.payload;
    return known?.(id, own) ?? (type === "bookmark" || type === "list" ? joins[type] : joinText)(id, own);
  });
  return { title, sections: sections.length ? sections : [{ id: newDocumentId(), type: "paragraph", text: "" }] };
}
