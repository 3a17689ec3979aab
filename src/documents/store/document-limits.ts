/** How much a document may hold: what is written today has to fit still when its owner turns encryption on. */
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

/** Asked with every letter, about the same rows but for one. */
const sizes = new WeakMap<RowPayload, number>();

function sizeOf(payload: RowPayload): number {
  const size = sizes.get(payload) ?? payloadBytes(payload);
  sizes.set(payload, size);
  return size;
}

function isCount(count: number): boolean {
  return count >= 1 && count <= MAX_DOCUMENT_ENTRIES;
}

/** Whether a value can be stored, cut into rows after those that are stored. */
export function fitsDocumentLimits(value: DocumentValue, rows: readonly DocumentRow[]): boolean {
  const { sections, title } = value;
  if (!fitsSealed(title, maxEncryptedFieldBytes) || !isCount(sections.length)) return false;
  if (sections.some((section) => section.type === "list" && !isCount(section.items.length))) return false;
  let total = 0;
  for (const { payload } of splitDocumentRows(value, rows, storedRowThresholds)) {
    const size = sizeOf(payload);
    // Sealed, each row is the Base64 text of this and 30 bytes more.
    total += 4 * Math.ceil((size + 30) / 3);
    if (size > MAX_ROW_BYTES || total > maxChunkBytes) return false;
  }
  return true;
}
