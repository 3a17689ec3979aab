/** The size limits of a document. It must still fit when its owner turns on encryption later. */
import { MAX_ROW_BYTES, maxChunkBytes, maxEncryptedFieldBytes } from "../../../shared/bookmarks/index.ts";
import { MAX_DOCUMENT_ENTRIES } from "../../../shared/protocol/index.ts";
import {
  type DocumentRow,
  type DocumentValue,
  payloadBytes,
  type RowPayload,
  splitDocumentRows,
  storedRowThresholds,
} from "../model/index.ts";
import { fitsSealed } from "./sealed-document.ts";

/** Cached, because after every change all rows but one are the same. */
const sizes = new WeakMap<RowPayload, number>();

function sizeOf(payload: RowPayload): number {
  const size = sizes.get(payload) ?? payloadBytes(payload);
  sizes.set(payload, size);
  return size;
}

function isCount(count: number): boolean {
  return count >= 1 && count <= MAX_DOCUMENT_ENTRIES;
}

/** Whether a value can be stored, if it is split based on the existing rows */
export function fitsDocumentLimits(value: DocumentValue, rows: readonly DocumentRow[]): boolean {
  const { sections, title } = value;
  if (!fitsSealed(title, maxEncryptedFieldBytes) || !isCount(sections.length)) return false;
  if (sections.some((section) => section.type === "list" && !isCount(section.items.length))) return false;
  let total = 0;
  for (const { payload } of splitDocumentRows(value, rows, storedRowThresholds)) {
    const size = sizeOf(payload);
    // An encrypted row is the Base64 text of this plus 30 bytes.
    total += 4 * Math.ceil((size + 30) / 3);
    if (size > MAX_ROW_BYTES || total > maxChunkBytes) return false;
  }
  return true;
}
