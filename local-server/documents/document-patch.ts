/** Reads changes of documents, and refuses those that pages couldn't load again. */
import {
  MAX_ROW_BYTES,
  maxChunkBytes,
  maxEncryptedChunkBytes,
  maxEncryptedFieldBytes,
} from "../../shared/bookmarks/index.ts";
import {
  documentCodes,
  documentListStyles,
  documentRowTypes,
  MAX_DOCUMENT_ENTRIES,
  type SealedDocumentPatch,
  type SealedDocumentRow,
  type SealedSectionPatch,
  TITLE_LOCK,
} from "../../shared/protocol/index.ts";
import { encryptionChanged, Refusal } from "../call/index.ts";
import { isSealedText } from "../items/index.ts";

const LIST_STYLES: readonly unknown[] = documentListStyles;

export type Fields = Readonly<Record<string, unknown>>;

export function fieldsOf(value: unknown): Fields {
  return typeof value === "object" && value !== null ? (value as Fields) : {};
}

/** Refuses a patch that has to be created again from the current document. */
export function patchRejected(): Refusal {
  const error = "[[This change no longer fits the document. =doc4p1]]";
  return new Refusal({ error, code: documentCodes.patchRejected });
}

export function documentTooLarge(): Refusal {
  return new Refusal({ error: "[[This document is too long to be saved. =doc8l3]]", code: documentCodes.tooLarge });
}

/** Whether a text is a valid id for a section, a row or a page */
export function isId(value: unknown): value is string {
  return typeof value === "string" && /^[\w-]{1,100}$/.test(value) && value !== TITLE_LOCK;
}

function idsIn(value: unknown): string[] {
  if (!Array.isArray(value) || !value.every(isId) || new Set(value).size < value.length) throw patchRejected();
  return value;
}

/** Whether pages can read the payload of a row. A single unreadable row would make the whole document inaccessible. */
function isPayload(body: string): boolean {
  try {
    const { parts, type } = fieldsOf(JSON.parse(body));
    if (!documentRowTypes.includes(type) || !Array.isArray(parts) || !parts.length) return false;
    return parts.map(fieldsOf).every(({ checked, end, id, text }) => {
      const areTexts = typeof id === "string" && typeof text === "string";
      return areTexts && typeof checked === "boolean" && typeof end === "boolean";
    });
  } catch {
    return false;
  }
}

/** Whether pages can combine the payloads of these rows into a section */
export function isSection(bodies: readonly string[]): boolean {
  const rows = bodies.map((body) => fieldsOf(JSON.parse(body)));
  const { bookmarkId, style, type } = rows[0]!;
  const parts = rows.flatMap((row) => (row["parts"] as unknown[]).map(fieldsOf));
  if (type === "list")
    return LIST_STYLES.includes(style) && new Set(parts.map(({ id }) => id)).size <= MAX_DOCUMENT_ENTRIES;
  if (type !== "bookmark") return true;
  const isWhole = rows.every((row) => row["type"] === type && row["bookmarkId"] === bookmarkId);
  const areKnown = parts.every(({ id }) => id === "title" || id === "url");
  const hasAddress = parts.some(({ id, text }) => id === "url" && text);
  return Number.isInteger(bookmarkId) && Number(bookmarkId) > 0 && isWhole && areKnown && hasAddress;
}

/** The number of characters that this many bytes have when they are encrypted */
function sealedSize(bytes: number): number {
  return 4 * Math.ceil((bytes + 30) / 3);
}

/**
 * The length of a text when it is encrypted. Plain documents have to fit as well, because their owner may turn
 * encryption on.
 */
export function sealedLength(body: string, isSealed: boolean): number {
  return isSealed ? body.length : sealedSize(Buffer.byteLength(body));
}

/** The body of a row, encrypted if its account is */
export function rowBody(body: unknown, isSealed: boolean): string {
  if (typeof body !== "string" || !body) throw patchRejected();
  if (isSealed && !isSealedText(body)) throw encryptionChanged();
  if (sealedLength(body, isSealed) > sealedSize(MAX_ROW_BYTES)) throw documentTooLarge();
  if (!isSealed && !isPayload(body)) throw patchRejected();
  return body;
}

/** The body of a document in the old format */
export function oldBody(body: unknown, isSealed: boolean): string {
  if (typeof body !== "string" || !body) throw patchRejected();
  if (isSealed && !isSealedText(body)) throw encryptionChanged();
  if (!isSealed && Buffer.byteLength(body) > maxEncryptedChunkBytes) throw documentTooLarge();
  return body;
}

/** Refuses a title that wouldn't fit when it is encrypted. */
export function requireTitle(title: string, isSealed: boolean): void {
  if (!isSealed && Buffer.byteLength(title) > maxEncryptedFieldBytes) throw documentTooLarge();
}

function readSection(entry: unknown, isSealed: boolean): SealedSectionPatch {
  const { after, before, delete: isDeleted, id, upsert, ...lists } = fieldsOf(entry);
  const [base, order] = [idsIn(lists["base"]), idsIn(lists["order"])];
  if (!isId(id) || !Array.isArray(upsert)) throw patchRejected();
  const ordered = new Set(order);
  const rows = upsert.map(fieldsOf).map((row): SealedDocumentRow => {
    if (!isId(row["id"]) || !ordered.has(row["id"]) || row["sectionId"] !== id) throw patchRejected();
    return { id: row["id"], sectionId: id, body: rowBody(row["body"], isSealed) };
  });
  const there = new Set([...base, ...rows.map((row) => row.id)]);
  if (Boolean(isDeleted) === order.length > 0 || !order.every((row) => there.has(row))) throw patchRejected();
  const place = { after: isId(after) ? after : null, before: isId(before) ? before : null };
  return { id, base, order, upsert: rows, ...place };
}

/** Parses the patch that a page has sent as `chunks`. */
export function readPatch(chunks: unknown, isSealed: boolean): SealedDocumentPatch {
  const { legacy, sections } = fieldsOf(chunks);
  if (!Array.isArray(sections)) throw patchRejected();
  const read = sections.map((entry) => readSection(entry, isSealed));
  if (new Set(read.map(({ id }) => id)).size < read.length) throw patchRejected();
  // Check this before writing hundreds of thousands of rows that would have to be removed again.
  const sizes = read.flatMap(({ upsert }) => upsert.map(({ body }) => sealedLength(body, isSealed)));
  if (sizes.reduce((sum, size) => sum + size, 0) > maxChunkBytes) throw documentTooLarge();
  return { sections: read, ...(legacy === true && { legacy }) };
}
