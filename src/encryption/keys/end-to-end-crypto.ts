/**
 * The cryptography of encrypted accounts: encrypting and decrypting values, and deriving keys from typed texts.
 * Everything uses the Web Crypto API.
 *
 * An encrypted value is the Base64 of a random IV of 12 bytes followed by the AES-GCM ciphertext. The plain text starts
 * with "T:" for a text or "B:" for bytes; the bytes of an `ArrayBuffer` have no prefix.
 */
import { AppState, type Plain } from "../../server/state/index.ts";
import { deriveInWorker } from "./key-derivation.ts";

export { KEY_DERIVATION_ITERATIONS } from "./key-derivation.ts";

const IV_BYTES = 12;
const SALT_BYTES = 16;
const MARK_BYTES = 2;
const FIELD_KEY = { name: "AES-GCM", length: 256 } as const;

type Bytes = Uint8Array<ArrayBuffer>;

/** A key for values, and the salt for deriving it again from the same text */
export interface DerivedKey {
  key: CryptoKey;
  salt: Bytes;
}

const encoder = new TextEncoder();
const decoder = new TextDecoder();

/** Logs a failure and passes it on. */
async function logged<Value>(failure: string, operation: Promise<Value>): Promise<Value> {
  try {
    return await operation;
  } catch (error) {
    console.error(failure, error);
    throw error;
  }
}

function plainBytes(value: Plain | ArrayBuffer): Bytes {
  if (typeof value === "string") return encoder.encode(`T:${value}`);
  if (value instanceof ArrayBuffer) return new Uint8Array(value);
  if (!(value instanceof Uint8Array)) throw new TypeError("Only strings and bytes can be encrypted.");
  const bytes = new Uint8Array(MARK_BYTES + value.length);
  bytes.set(encoder.encode("B:"));
  bytes.set(value, MARK_BYTES);
  return bytes;
}

/** Encrypts a value. */
export async function encryptValue(key: CryptoKey, value: Plain | ArrayBuffer): Promise<string> {
  const bytes = plainBytes(value);
  const iv = randomBytes(IV_BYTES);
  const text = await logged("A value could not be sealed.", crypto.subtle.encrypt({ name: "AES-GCM", iv }, key, bytes));
  const sealed = new Uint8Array(IV_BYTES + text.byteLength);
  sealed.set(iv);
  sealed.set(new Uint8Array(text), IV_BYTES);
  return sealed.toBase64();
}

/** Decrypts a value. Rejects if the key is wrong or the value was changed in any way. */
export async function decryptValue(key: CryptoKey, value: string): Promise<Plain> {
  const sealed = Uint8Array.fromBase64(value);
  const algorithm = { name: "AES-GCM", iv: sealed.subarray(0, IV_BYTES) };
  const bytes = new Uint8Array(await crypto.subtle.decrypt(algorithm, key, sealed.subarray(IV_BYTES)));
  const mark = String.fromCharCode(...bytes.subarray(0, MARK_BYTES));
  if (mark === "T:") return decoder.decode(bytes.subarray(MARK_BYTES));
  return mark === "B:" ? bytes.slice(MARK_BYTES) : bytes;
}

/** Whether decrypting has failed because the key is wrong or the value isn't encrypted */
export function isWrongKey(error: unknown): boolean {
  return error instanceof SyntaxError || (error instanceof DOMException && error.name === "OperationError");
}

/** Derives the key from a typed text, with a new salt unless one is passed. */
export async function deriveEncryptionKey(passphrase: string, salt?: Bytes, extractable = false): Promise<DerivedKey> {
  const used = salt?.length ? salt : randomBytes(SALT_BYTES);
  const usages: KeyUsage[] = ["encrypt", "decrypt"];
  const key = deriveInWorker({ text: passphrase, salt: used, type: FIELD_KEY, extractable, usages });
  return { key: await logged("The encryption key could not be derived.", key), salt: used };
}

/** Wraps an extractable key. */
export async function wrapCryptoKey(key: CryptoKey, wrappingKey: CryptoKey): Promise<Bytes> {
  const wrapped = crypto.subtle.wrapKey("raw", key, wrappingKey, "AES-KW");
  return new Uint8Array(await logged("A key could not be wrapped.", wrapped));
}

/** Unwraps a key from `wrapCryptoKey`. */
export function unwrapCryptoKey(wrapped: Bytes, wrappingKey: CryptoKey, extractable: boolean): Promise<CryptoKey> {
  const usages: KeyUsage[] = ["encrypt", "decrypt"];
  const key = crypto.subtle.unwrapKey("raw", wrapped, wrappingKey, "AES-KW", FIELD_KEY, extractable, usages);
  return logged("A key could not be unwrapped.", key);
}

/** The same key as an object that can't be exported */
export async function asNonExtractable(key: CryptoKey): Promise<CryptoKey> {
  if (!key.extractable) return key;
  const bytes = await crypto.subtle.exportKey("raw", key);
  return crypto.subtle.importKey("raw", bytes, FIELD_KEY, false, ["encrypt", "decrypt"]);
}

/** The SHA-256 hash of a text as 64 hexadecimal digits */
export async function sha256Hex(text: string): Promise<string> {
  return bytesToHex(new Uint8Array(await crypto.subtle.digest("SHA-256", encoder.encode(text))));
}

/** The hash by which an account recognizes the text of a key. The error's code means that no account is open. */
export async function accountKeyHash(text: string): Promise<string> {
  const { hash } = AppState.bookmarks;
  if (!hash) {
    console.error("=sdfnie", hash);
    throw new Error("=sdfnie");
  }
  return sha256Hex(text + hash);
}

/** Two lower-case digits per byte */
export function bytesToHex(bytes: Uint8Array): string {
  return bytes.toHex();
}

/** Reads two digits at a time. An odd last digit is read alone. */
export function hexToBytes(hex: string): Bytes {
  return Uint8Array.from(hex.match(/..?/g) ?? [], (digits) => Number.parseInt(digits, 16));
}

/** The content of a blob */
export async function blobToBytes(blob: Blob): Promise<Bytes> {
  return new Uint8Array(await blob.arrayBuffer());
}

export function bytesToBlob(bytes: Bytes, type: string): Blob {
  return new Blob([bytes], { type });
}

export function randomBytes(count = SALT_BYTES): Bytes {
  return crypto.getRandomValues(new Uint8Array(count));
}
