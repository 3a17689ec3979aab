/**
 * The key check: how a device tells a right key from a wrong one without the server. It is the salt of the key's derivation in 32
 * hexadecimal digits, and behind it a digest of the key's text, sealed with the key itself.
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

/** The sealed digest of a key's text. */
export async function encryptKeyCheckHash(text: string, key: CryptoKey): Promise<string> {
  return encryptValue(key, await accountKeyHash(text));
}

export function parseKeyCheck(keyCheck: string | undefined): { salt: Uint8Array<ArrayBuffer>; hash: string } {
  if (!keyCheck) {
    console.error("=afskal2");
    throw new Error("=afskal2");
  }
  return { salt: hexToBytes(keyCheck.slice(0, SALT_DIGITS)), hash: keyCheck.slice(SALT_DIGITS) };
}

/** Makes a new key of a text, and the check that goes with it. One that is to be remembered has to be extractable. */
export async function makeKey(text: string, extractable: boolean): Promise<DerivedKey & { keyCheck: string }> {
  const derived = await deriveEncryptionKey(text, undefined, extractable);
  return { ...derived, keyCheck: bytesToHex(derived.salt) + (await encryptKeyCheckHash(text, derived.key)) };
}

/** A typed text, and whatever else other keyboards make of the same letters: some send "ü" as "u" and two dots. */
function formsOf(text: string): ReadonlySet<string> {
  return new Set([text, text.normalize("NFC"), text.normalize("NFD")]);
}

/** The key of a typed text, if it is the one that a check asks for; null for a wrong one. */
export async function proveKeyText(text: string, keyCheck: string, extractable: boolean): Promise<CryptoKey | null> {
  for (const form of formsOf(text)) {
    const key = await proveForm(form, keyCheck, extractable);
    if (key) return key;
  }
  return null;
}

async function proveForm(text: string, keyCheck: string, extractable: boolean): Promise<CryptoKey | null> {
  const { hash, salt } = parseKeyCheck(keyCheck);
  const { key } = await deriveEncryptionKey(text, salt, extractable);
  try {
    return (await decryptValue(key, hash)) === (await accountKeyHash(text)) ? key : null;
  } catch (error) {
    if (isWrongKey(error)) return null;
    throw error;
  }
}

/** Whether a key is the one that a check was made with: no other opens it. */
export async function provesCheck(key: CryptoKey, keyCheck: string | undefined): Promise<boolean> {
  if (!keyCheck) return false;
  try {
    const digest = await decryptValue(key, parseKeyCheck(keyCheck).hash);
    return typeof digest === "string" && /^[0-9a-f]{64}$/.test(digest);
  } catch (error) {
    if (isWrongKey(error)) return false;
    throw error;
  }
}

/** Whether a text is the key with which the account is open. */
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
    console.error("The account's key check doesn't open.", error);
    return false;
  }
}
