/**
 * The size rules of an item's fields. The page checks them before it saves, the account server before it stores.
 * Doesn't use the DOM.
 */
import { codePointLength, codePointSlice } from "./code-point-text.ts";
import { encryptedCapacity, MAX_FIELD_BYTES, maxChunkBytes } from "./field-size-limits.ts";
import type { StackRecord } from "./stack-record.ts";

type Fields = Partial<StackRecord> | Record<string, unknown>;

/** In code points */
const SHORT_FIELDS = new Map([
  ["wordcloud", 1500],
  ["phone", 200],
  ["email", 700],
  ["icon", 200],
]);
/** In UTF-8 bytes; the limit is `MAX_FIELD_BYTES` */
const LONG_FIELDS = new Set(["nickname", "value", "title", "description", "notes", "tags", "keywords", "links"]);

const LONE_SURROGATE = /\p{Surrogate}/u;
const BEYOND_BASIC_PLANE = /[\u{10000}-\u{10FFFF}]/u;

/** For each ASCII code, whether form encoding leaves the character as a single one */
const FORM_PLAIN = Array.from({ length: 0x80 }, (_, code) => /[A-Za-z0-9*\-._ ]/.test(String.fromCharCode(code)));

const encoder = new TextEncoder();
const byteLength = (text: string) => encoder.encode(text).length;

/** Thrown when a field of an item is larger than the server can store */
export class BookmarkStorageLimitError extends Error {
  override readonly name = "BookmarkStorageLimitError";
  readonly stackId: number | undefined;
  readonly field: string;

  constructor(stackId: number | undefined, field: string, fault: string) {
    super(`Item ${stackId}: ${fault}`);
    this.stackId = stackId;
    this.field = field;
  }
}

/** Returns why a value can't be saved in a field, or null. Fields without a rule accept everything. */
export function validateBookmarkField(field: string, value: unknown): string | null {
  const fault = storageError(field, value);
  // An icon's name is never encrypted
  if (fault || typeof value !== "string" || field === "icon") return fault;
  const limit = sealedLimit(field);
  return limit !== undefined && byteLength(value) > encryptedCapacity(limit) ? tooLong(field) : null;
}

/** Throws an error that describes the first invalid field of a record. */
export function assertBookmarkFields(record: Fields): void {
  for (const [field, value] of Object.entries(record)) {
    const fault = validateBookmarkField(field, value);
    if (fault) throw new Error(fault);
  }
}

/** Throws a `BookmarkStorageLimitError` if a record is too large as it is, plain or encrypted. */
export function assertBookmarkBatch(records: Iterable<Fields>): void {
  for (const record of records) {
    for (const [field, value] of Object.entries(record)) {
      const isUnmarkedIcon = field === "icon" && typeof value === "string" && value !== "" && !value.startsWith("!");
      const fault = storageError(field, isUnmarkedIcon ? `!${value}` : value);
      if (fault) throw new BookmarkStorageLimitError(record.stack_id as number | undefined, field, fault);
    }
  }
}

/** Whether records can be saved together, in the single form field `chunk` */
export function isSaveChunkWithinLimit(records: readonly Fields[]): boolean {
  return "chunk=".length + formEncodedLength(JSON.stringify(records)) <= maxChunkBytes;
}

/** Returns the length of a record in the form field `chunk`, including the comma after it. */
export function lengthInChunk(record: Fields): number {
  return formEncodedLength(`${JSON.stringify(record)},`);
}

/**
 * Counts instead of encoding the text, because chunks are measured again for each record that is added, and encoding
 * megabytes is slow.
 */
function formEncodedLength(text: string): number {
  let length = 0;
  for (let at = 0; at < text.length; at++) {
    const code = text.charCodeAt(at);
    if (code < 0x80) length += FORM_PLAIN[code] ? 1 : 3;
    // Each half of a surrogate pair stands for two of its four bytes.
    else length += code < 0x800 || (code >= 0xd800 && code < 0xe000) ? 6 : 9;
  }
  return length;
}

/** Returns the maximum size of an encrypted value in a field, in bytes, or undefined for fields without a rule. */
export function sealedLimit(field: string): number | undefined {
  return SHORT_FIELDS.get(field) ?? (LONG_FIELDS.has(field) ? MAX_FIELD_BYTES : undefined);
}

function storageError(field: string, value: unknown): string | null {
  const points = SHORT_FIELDS.get(field);
  if (value === null || value === undefined || (points === undefined && !LONG_FIELDS.has(field))) return null;
  if (typeof value !== "string" || LONE_SURROGATE.test(value)) return `Invalid bookmark ${field}.`;
  if (points === undefined) return byteLength(value) > MAX_FIELD_BYTES ? tooLong(field) : null;
  const fits = codePointLength(value) <= points && !(field === "icon" && BEYOND_BASIC_PLANE.test(value));
  return fits ? null : tooLong(field);
}

function tooLong(field: string): string {
  return `Bookmark ${field} is too long.`;
}

/** Data from a web page that is saved with its bookmark. Additional members are kept. */
export interface PageDataForSave {
  title: string;
  metaDescription: string;
  largestText: string;
  /** Separated by commas */
  metaKeywords: string;
  /** Words from the page */
  text: string[];
  [member: string]: unknown;
}

/** Returns a copy of a page's data with shortened texts and lists. */
export function trimPageDataForSave(pageData: Partial<PageDataForSave>): PageDataForSave {
  const { title, metaDescription, largestText, metaKeywords, text } = pageData;
  return {
    ...pageData,
    title: codePointSlice(title, 500),
    metaDescription: codePointSlice(metaDescription || largestText, 1000),
    largestText: codePointSlice(largestText, 1000),
    metaKeywords: trimKeywords(metaKeywords ?? ""),
    text: trimWords(Array.isArray(text) ? text : []),
  };
}

function trimKeywords(list: string): string {
  const keywords = list
    .split(",")
    .map((keyword) => keyword.trim())
    .filter((keyword) => keyword && codePointLength(keyword) <= 50);
  return [...new Set(keywords)].slice(0, 100).join(",");
}

function trimWords(words: readonly unknown[]): string[] {
  const taken = new Set<string>();
  let bytes = 0;
  let points = 0;
  for (const entry of words) {
    const word = String(entry ?? "").trim();
    const wordBytes = byteLength(word);
    if (!word || wordBytes > 45 || taken.has(word)) continue;
    const separator = taken.size ? 1 : 0;
    bytes += separator + wordBytes;
    points += separator + codePointLength(word);
    if (bytes > 1000 || points > 500) break;
    taken.add(word);
    if (taken.size === 100) break;
  }
  return [...taken];
}
