/**
 * Encrypts and decrypts data of encrypted accounts, for everything that saves or shows it. The encryption subsystem
 * installs the cipher. Without it, or without a key, an encrypted account refuses to save, so that nothing is stored in
 * plain text.
 */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import type { ConversionRecord } from "../../../shared/protocol/index.ts";
import { AppState } from "./app-state.ts";

/** What a cipher encrypts: texts, and the bytes of pictures and files */
export type Plain = string | Uint8Array<ArrayBuffer>;

/**
 * Which of the account's keys is meant. After a change of keys, some items still need the previous one until they have
 * been converted.
 */
export type WhichKey = "current" | "previous";

/** The result of asking for a key. Without it, the page goes to `route`. */
export type UnlockResult = { unlocked: true } | { unlocked: false; route?: string };

/** The data of an account that are needed to unlock it. The account may not be open yet, so they include its name. */
export interface LockedAccount {
  hash: string;
  key_check: string;
  key_check_old?: string;
  name?: string;
  email?: string;
  icon?: string;
  /** A change of the account's encryption that is under way */
  conversion?: ConversionRecord | null;
}

/** The operations of the encryption subsystem */
export interface Cipher {
  /** Encrypts all values with the account's current key. Rejects if there is none. */
  seal(values: readonly Plain[]): Promise<{ values: string[]; ete_index: number }>;
  /**
   * Decrypts values that were encrypted together, with the key of this generation; null if this device has no key for
   * all of them.
   */
  open(values: readonly string[], eteIndex: number): Promise<Plain[] | null>;
  /** Assigns the keys of this device to an account, and returns which ones are missing. */
  missingKeys(account: LockedAccount): Promise<readonly WhichKey[]>;
  /** Asks the user for a key. */
  unlock(account: LockedAccount, which: WhichKey): Promise<UnlockResult>;
  /** Deletes what this device stores of an account, and returns whether that worked. Never rejects. */
  forget(accountHash: string): Promise<boolean>;
  /** Replaces all texts of a plain item on the server by encrypted ones. */
  sealItem(record: StackRecord): Promise<void>;
  /** Encrypts a text that is kept on this device, independent of the account's keys. */
  sealForDevice(text: string): Promise<string>;
  openFromDevice(sealed: string): Promise<string>;
}

let cipher: Cipher | undefined;

/** Encryption calls this when the page starts. */
export function installCipher(installed: Cipher | undefined): void {
  cipher = installed;
}

/** Whether the open account is encrypted */
export function isSealedAccount(): boolean {
  return Boolean(AppState.bookmarks.key_check);
}

/**
 * The fields of a request as they may be sent, and the generation of the key that encrypted them; 0 if they are plain.
 */
export interface SealedPost<Field extends string> {
  fields: Record<Field, string>;
  ete_index: number;
}

/**
 * Encrypts the texts of one request with the same key; empty texts stay empty. On accounts that aren't encrypted,
 * returns the texts unchanged.
 */
export async function sealPost<Field extends string>(plain: Record<Field, string>): Promise<SealedPost<Field>> {
  const fields = { ...plain };
  if (!isSealedAccount()) return { fields, ete_index: 0 };
  const names = (Object.keys(plain) as Field[]).filter((name) => plain[name] !== "");
  const { ete_index, values } = await requireCipher().seal(names.map((name) => plain[name]));
  for (const [place, name] of names.entries()) fields[name] = values[place]!;
  return { fields, ete_index };
}

/** Encrypts the bytes of a file for an encrypted account. */
export async function sealBytes(bytes: Uint8Array<ArrayBuffer>): Promise<{ text: string; ete_index: number }> {
  const { ete_index, values } = await requireCipher().seal([bytes]);
  return { text: values[0]!, ete_index };
}

/**
 * Encrypts a whole item that came into the encrypted account unencrypted. Call this before saving one of its texts,
 * because a single encrypted text among plain ones couldn't be read.
 */
export async function sealItem(record: StackRecord): Promise<void> {
  if (isSealedAccount() && !record.ete_index) await requireCipher().sealItem(record);
}

/** Decrypts a value; null without its key. */
export async function openSealed(value: string, eteIndex: number): Promise<Plain | null> {
  return (await openSealedTexts([value], eteIndex))?.[0] ?? null;
}

/** Decrypts the texts of one item with the same key; null if there is none for all of them. */
export async function openSealedTexts(values: readonly string[], eteIndex: number): Promise<Plain[] | null> {
  return (await cipher?.open(values, eteIndex)) ?? null;
}

/** The keys that this device lacks for an account; none if the account isn't encrypted. */
export async function missingKeys(account: LockedAccount): Promise<readonly WhichKey[]> {
  const { key_check, key_check_old } = account;
  if (cipher) {
    const missing = cipher.missingKeys(account);
    if (key_check || key_check_old) return missing;
    // Don't wait until old keys have been deleted.
    missing.catch((error) => console.error("Outdated keys could not be deleted.", error));
    return [];
  }
  return [...(key_check ? ["current" as const] : []), ...(key_check_old ? ["previous" as const] : [])];
}

/** Asks for the account's key. Without the encryption subsystem, the account can't be opened. */
export async function unlock(account: LockedAccount, which: WhichKey): Promise<UnlockResult> {
  return (await cipher?.unlock(account, which)) ?? { unlocked: false };
}

/**
 * Deletes what this device stores of an account that is being signed out. Returns whether that worked. If not, the
 * caller tells the user, and signs out anyway.
 */
export async function forgetKeys(accountHash = AppState.bookmarks.hash ?? ""): Promise<boolean> {
  return (await cipher?.forget(accountHash)) ?? true;
}

/** Encrypts a text of an encrypted account that is kept on this device. */
export async function sealForDevice(text: string): Promise<string> {
  return requireCipher().sealForDevice(text);
}

/** Decrypts a text that was kept on this device. */
export async function openFromDevice(sealed: string): Promise<string> {
  return requireCipher().openFromDevice(sealed);
}

function requireCipher(): Cipher {
  if (cipher) return cipher;
  // Not saving is better than saving in plain text.
  throw new Error("This page can't encrypt texts for the encrypted account.");
}
