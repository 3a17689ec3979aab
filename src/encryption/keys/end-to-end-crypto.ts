/**
 * The cryptography of encrypted accounts: how a value is sealed and opened, and how keys come from what people type. Everything
 * runs on the platform's own operations; no key is ever held as bytes.
 *
 * A sealed value is the Base64 of a random IV of 12 bytes and the AES-GCM text behind it. Inside, "T:" begins a text and "B:"
 * bytes; the bytes of an `ArrayBuffer` stand there without a mark.
 */
import { AppState, type Plain } from "../../server/state/index.ts";
import { deriveBesidePage } from "./key-derivation.ts";

export { KEY_DERIVATION_ITERATIONS } from "./key-derivation.ts";

const IV_BYTES = 12;
const SALT_BYTES = 16;
const MARK_BYTES = 2;
const FIELD_KEY = { name: "AES-GCM", length: 256 } as const;

type Bytes = Uint8Array<ArrayBuffer>;

/** A field key, and the salt with which it comes from its text again. */
export interface DerivedKey {
  key: CryptoKey;
  salt: Bytes;
}

const encoder = new TextEncoder();
const decoder = new TextDecoder();

/** Says on the console what has failed, and passes the failure on. */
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
  if (!(value instanceof Uint8Array)) throw new TypeError("Only texts and bytes can be sealed.");
  const bytes = new Uint8Array(MARK_BYTES + value.length);
  bytes.set(encoder.encode("B:"));
  bytes.set(value, MARK_BYTES);
  return bytes;
}

/** Seals a value with a key. */
export async function encryptValue(key: CryptoKey, value: Plain | ArrayBuffer): Promise<string> {
  const bytes = plainBytes(value);
  const iv = randomBytes(IV_BYTES);
  const text = await logged("A value could not be sealed.", crypto.subtle.encrypt({ name: "AES-GCM", iv }, key, bytes));
  const sealed = new Uint8Array(IV_BYTES + text.byteLength);
  sealed.set(iv);
  sealed.set(new Uint8Array(text), IV_BYTES);
  return sealed.toBase64();
}

/** Opens a sealed value. Rejects with another key, and when a single character has changed. */
export async function decryptValue(key: CryptoKey, value: string): Promise<Plain> {
  const sealed = Uint8Array.fromBase64(value);
  const algorithm = { name: "AES-GCM", iv: sealed.subarray(0, IV_BYTES) };
  const bytes = new Uint8Array(await crypto.subtle.decrypt(algorithm, key, sealed.subarray(IV_BYTES)));
  const mark = String.fromCharCode(...bytes.subarray(0, MARK_BYTES));
  if (mark === "T:") return decoder.decode(bytes.subarray(MARK_BYTES));
  return mark === "B:" ? bytes.slice(MARK_BYTES) : bytes;
}

/** Whether an opening has failed because the key is another one, or the value is no sealed one. */
export function isWrongKey(error: unknown): boolean {
  return error instanceof SyntaxError || (error instanceof DOMException && error.name === "OperationError");
}

/** The field key of a text that somebody has typed, with a new salt unless one is given. */
export async function deriveEncryptionKey(passphrase: string, salt?: Bytes, extractable = false): Promise<DerivedKey> {
  const used = salt?.length ? salt : randomBytes(SALT_BYTES);
  const usages: KeyUsage[] = ["encrypt", "decrypt"];
  const key = deriveBesidePage({ text: passphrase, salt: used, type: FIELD_KEY, extractable, usages });
  return { key: await logged("The encryption key could not be derived.", key), salt: used };
}

/** Wraps a field key that may be exported. */
export async function wrapCryptoKey(key: CryptoKey, wrappingKey: CryptoKey): Promise<Bytes> {
  const wrapped = crypto.subtle.wrapKey("raw", key, wrappingKey, "AES-KW");
  return new Uint8Array(await logged("A key could not be wrapped.", wrapped));
}

/** The field key that `wrapCryptoKey` has wrapped. */
export function unwrapCryptoKey(wrapped: Bytes, wrappingKey: CryptoKey, extractable: boolean): Promise<CryptoKey> {
  const usages: KeyUsage[] = ["encrypt", "decrypt"];
  const key = crypto.subtle.unwrapKey("raw", wrapped, wrappingKey, "AES-KW", FIELD_KEY, extractable, usages);
  return logged("A key could not be unwrapped.", key);
}

/** The same key as an object that can't be exported. */
export async function withoutExport(key: CryptoKey): Promise<CryptoKey> {
  if (!key.extractable) return key;
  const bytes = await crypto.subtle.exportKey("raw", key);
  return crypto.subtle.importKey("raw", bytes, FIELD_KEY, false, ["encrypt", "decrypt"]);
}

/** The SHA-256 digest of a text in 64 hexadecimal digits. */
export async function sha256Hex(text: string): Promise<string> {
  return bytesToHex(new Uint8Array(await crypto.subtle.digest("SHA-256", encoder.encode(text))));
}

/** The digest by which a key's text is known again in one account. */
export async function accountKeyHash(text: string): Promise<string> {
  const { hash } = AppState.bookmarks;
  if (!hash) {
    console.error("=sdfnie", hash);
    throw new Error("=sdfnie");
  }
  return sha256Hex(text + hash);
}

/** Two lower-case digits for each byte. */
export function bytesToHex(bytes: Uint8Array): string {
  return bytes.toHex();
}

/** Reads two digits at a time; an odd last one counts for itself. */
export function hexToBytes(hex: string): Bytes {
  return Uint8Array.from(hex.match(/..?/g) ?? [], (digits) => Number.parseInt(digits, 16));
}

/** The contents of a file. */
export async function blobToBytes(blob: Blob): Promise<Bytes> {
  return new Uint8Array(await blob.arrayBuffer());
}

export function bytesToBlob(bytes: Bytes, type: string): Blob {
  return new Blob([bytes], { type });
}

export function randomBytes(count = SALT_BYTES): Bytes {
  return crypto.getRandomValues(new Uint8Array(count));
}
