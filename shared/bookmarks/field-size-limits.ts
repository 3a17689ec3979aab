/**
 * The maximum size of stored fields, plain and encrypted. Texts are checked against both limits on every account,
 * because they must still fit if the account is encrypted later.
 */

/** Returns the size of the largest text, in UTF-8 bytes, whose encrypted form fits into this many bytes. */
export function encryptedCapacity(bytes: number): number {
  // The encrypted form is the Base64 of the initialization vector (12 bytes), the kind of value (2), the text and the
  // tag (16).
  return 3 * Math.floor(bytes / 4) - 30;
}

export const MAX_FIELD_BYTES = 65535;
export const maxEncryptedFieldBytes = encryptedCapacity(MAX_FIELD_BYTES);

/** The maximum size of a chunk in which many items are saved together */
export const maxChunkBytes = 4 * 1024 * 1024;
export const maxEncryptedChunkBytes = encryptedCapacity(maxChunkBytes);

/** The row of a text document may have one byte more than a field. */
export const MAX_ROW_BYTES = encryptedCapacity(MAX_FIELD_BYTES + 1);
