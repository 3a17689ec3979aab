/**
 * Determines what may be stored in an item. All texts of an encrypted item must be encrypted: a plain one would reveal
 * what the owner has hidden, and make the whole item unreadable, because pages decrypt all texts or none.
 */
import {
  assertBookmarkBatch,
  BookmarkStorageLimitError,
  type StackRecord,
  sealedLimit,
  TEXT_DOCUMENT,
} from "../../shared/bookmarks/index.ts";
import { type CapacityRefusal, EDITABLE_FIELDS, type EditableField } from "../../shared/protocol/index.ts";
import { encryptionChanged, Refusal, tooLong } from "../call/index.ts";
import type { Change } from "../write/index.ts";

/** The length of a single encrypted character */
export const MIN_SEALED_LENGTH = 44;

/** Whether a text can be one that pages have encrypted */
export function isSealedText(text: string): boolean {
  return text.length >= MIN_SEALED_LENGTH && text.length % 4 === 0 && /^[A-Za-z0-9+/]+={0,2}$/.test(text);
}

/**
 * The texts of an item that are encrypted in an encrypted account. The value of a document is the server's own mark.
 */
export function sealedFieldsOf({ is_url }: Pick<StackRecord, "is_url">): readonly EditableField[] {
  return is_url === TEXT_DOCUMENT ? FIELDS_OF_DOCUMENT : EDITABLE_FIELDS;
}
const FIELDS_OF_DOCUMENT = EDITABLE_FIELDS.filter((field) => field !== "value");

/** Refuses texts that weren't encrypted with the account's current key, or if the rest of the item wasn't. */
export function requireGeneration({ account }: Change, item: StackRecord, generation: number): void {
  if (generation !== account.ete_index || generation !== item.ete_index) throw encryptionChanged();
}

/** Refuses the request if these fields can't be stored in an item of this kind and generation. */
export function requireStorable(fields: Partial<StackRecord>, item: Pick<StackRecord, "is_url" | "ete_index">): void {
  const isSealed = Boolean(item.ete_index);
  if (isSealed && sealedFieldsOf(item).some((field) => fields[field] && !isSealedText(fields[field]))) {
    throw encryptionChanged();
  }
  try {
    assertBookmarkBatch([fields]);
  } catch (error) {
    if (!(error instanceof BookmarkStorageLimitError)) throw error;
    throw (isSealed && overCapacity(fields, error.field as EditableField)) || tooLong();
  }
}

function overCapacity(fields: Partial<StackRecord>, field: EditableField): Refusal | undefined {
  const { length } = fields[field] ?? "";
  const limit = sealedLimit(field);
  if (!limit || length <= limit || !EDITABLE_FIELDS.includes(field)) return undefined;
  const refusal: CapacityRefusal = {
    ...tooLong().answer,
    success: "false",
    code: "encrypted_capacity_invariant",
    capacity: { field, scope: "field", actual_bytes: length, limit_bytes: limit },
  };
  return new Refusal(refusal);
}
