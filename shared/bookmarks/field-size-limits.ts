/**
 * How much fits into a stored field, plain and sealed. Whoever saves texts checks them against these limits first, on
 * every account: what is stored today has to fit still when its owner turns encryption on.
 */

/** The largest plain text, in UTF-8 bytes, that fits into so many bytes once it is sealed. */
export function encryptedCapacity(bytes: number): number {
  // Base64 of the initialisation vector (12 bytes), the kind of value (2), the text and the tag (16).
  return 3 * Math.floor(bytes / 4) - 30;
}

export const MAX_FIELD_BYTES = 65535;
export const maxEncryptedFieldBytes = encryptedCapacity(MAX_FIELD_BYTES);

/** Many items are saved together, in chunks of at most this size. */
export const maxChunkBytes = 4 * 1024 * 1024;
export const maxEncryptedChunkBytes = encryptedCapacity(maxChunkBytes);

/** A row of a text document has one byte more than a field. */
export const MAX_ROW_BYTES = encryptedCapacity(MAX_FIELD_BYTES + 1);
