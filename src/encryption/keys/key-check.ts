/**
 * The key check, with which a device recognizes the right key without the server. It consists of the salt of the key's
 * derivation in 32 hexadecimal digits, followed by a hash of the key's text, encrypted with the key itself.
 */
import { AppState } from "../../server/state/index.ts";
import {
  accountKeyHash,
  bytesToHex,
  type DerivedKey,
  decryptValue,
  deriveEncryptionKey,
  encryptValue,
  hexToBytes,
  isWrongKey,
} from "./end-to-end-crypto.ts";
import { etee } from "./field-cipher.ts";

const SALT_DIGITS = 32;

/** The encrypted hash of a key's text */
export async function encryptKeyCheckHash(text: string, key: CryptoKey): Promise<string> {
  return encryptValue(key, await accountKeyHash(text));
}

/** Splits a key check into salt and hash. The error's code means that the account has none. */
export function parseKeyCheck(keyCheck: string | undefined): { salt: Uint8Array<ArrayBuffer>; hash: string } {
  if (!keyCheck) {
    console.error("=afskal2");
    throw new Error("=afskal2");
  }
  return { salt: hexToBytes(keyCheck.slice(0, SALT_DIGITS)), hash: keyCheck.slice(SALT_DIGITS) };
}

/** Creates a new key from a text, and its check. To store the key on the device, it must be extractable. */
export async function makeKey(text: string, extractable: boolean): Promise<DerivedKey & { keyCheck: string }> {
  const derived = await deriveEncryptionKey(text, undefined, extractable);
  return { ...derived, keyCheck: bytesToHex(derived.salt) + (await encryptKeyCheckHash(text, derived.key)) };
}

/** A typed text in all its Unicode forms, because some keyboards send "ü" as "u" and a combining diaeresis */
function formsOf(text: string): ReadonlySet<string> {
  return new Set([text, text.normalize("NFC"), text.normalize("NFD")]);
}

/** The key for a typed text, or null if it doesn't match the check */
export async function keyMatchingCheck(
  text: string,
  keyCheck: string,
  extractable: boolean,
): Promise<CryptoKey | null> {
  for (const form of formsOf(text)) {
    const key = await deriveMatchingKey(form, keyCheck, extractable);
    if (key) return key;
  }
  return null;
}

async function deriveMatchingKey(text: string, keyCheck: string, extractable: boolean): Promise<CryptoKey | null> {
  const { hash, salt } = parseKeyCheck(keyCheck);
  const { key } = await deriveEncryptionKey(text, salt, extractable);
  try {
    return (await decryptValue(key, hash)) === (await accountKeyHash(text)) ? key : null;
  } catch (error) {
    if (isWrongKey(error)) return null;
    throw error;
  }
}

/** Whether a check was created with this key, which is the only one that can decrypt it */
export async function matchesKeyCheck(key: CryptoKey, keyCheck: string | undefined): Promise<boolean> {
  if (!keyCheck) return false;
  try {
    const digest = await decryptValue(key, parseKeyCheck(keyCheck).hash);
    return typeof digest === "string" && /^[0-9a-f]{64}$/.test(digest);
  } catch (error) {
    if (isWrongKey(error)) return false;
    throw error;
  }
}

/** Whether a text is the current key of the open account */
export async function verifyEncryptionKey(text: string): Promise<boolean> {
  const { key_check } = AppState.bookmarks;
  if (!key_check) {
    const error = new Error("The account has no key to compare with.");
    console.error(error);
    throw error;
  }
  try {
    const digest = await etee.get(parseKeyCheck(key_check).hash);
    const digests = await Promise.all([...formsOf(text)].map(accountKeyHash));
    return digests.some((each) => each === digest);
  } catch (error) {
    console.error("The account's key check can't be decrypted.", error);
    return false;
  }
}
