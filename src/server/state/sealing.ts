/**
 * Sealing and opening for everybody who saves or shows something of an account that is encrypted end to end. Encryption hands
 * over how it is done. Until it has, or while there is no key, an encrypted account refuses: nothing is saved in the clear,
 * and nothing counts as unlocked.
 */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import type { ConversionRecord } from "../../../shared/protocol/index.ts";
import { AppState } from "./app-state.ts";

/** What a cipher seals and opens: texts, and the bytes of pictures and files. */
export type Plain = string | Uint8Array<ArrayBuffer>;

/** Which of an account's keys: until a change of keys has reached all items, some need the one before. */
export type WhichKey = "current" | "previous";

/** How somebody has answered when asked for a key: without it, the page leaves for the route. */
export type UnlockResult = { unlocked: true } | { unlocked: false; route?: string };

/** An account as far as its keys go. One that is about to open isn't the page's yet, and comes with what people know it by. */
export interface LockedAccount {
  hash: string;
  key_check: string;
  key_check_old?: string;
  name?: string;
  email?: string;
  icon?: string;
  /** A change of its encryption that is under way. */
  conversion?: ConversionRecord | null;
}

/** What encryption does for everybody who saves or shows texts. */
export interface Cipher {
  /** Seals with the open account's current key, all with the same one. Rejects without it. */
  seal(values: readonly Plain[]): Promise<{ values: string[]; ete_index: number }>;
  /** Opens what the key of one generation has sealed together; null when no key of this device opens all of it. */
  open(values: readonly string[], eteIndex: number): Promise<Plain[] | null>;
  /** Gives the keys of this device their places in an account, and answers which of its keys it lacks. */
  missingKeys(account: LockedAccount): Promise<readonly WhichKey[]>;
  /** Asks somebody for a key. */
  unlock(account: LockedAccount, which: WhichKey): Promise<UnlockResult>;
  /** Puts away what this device keeps of an account, and answers whether it is gone. Never rejects. */
  forget(accountHash: string): Promise<boolean>;
  /** Has the server store an open item sealed, all of its texts. */
  sealItem(record: StackRecord): Promise<void>;
  /** Seals a text that waits on this device. Whatever becomes of the account's keys, the device opens it again. */
  sealForDevice(text: string): Promise<string>;
  openFromDevice(sealed: string): Promise<string>;
}

let cipher: Cipher | undefined;

/** Encryption calls this when the page starts. */
export function installCipher(installed: Cipher | undefined): void {
  cipher = installed;
}

/** Whether the open account's texts are sealed. */
export function isSealedAccount(): boolean {
  return Boolean(AppState.bookmarks.key_check);
}

/** The fields of a post as they may leave the page, and the generation of the key that has sealed them: 0 for none. */
export interface SealedPost<Field extends string> {
  fields: Record<Field, string>;
  ete_index: number;
}

/**
 * Seals the texts of one post together, so that one key opens all of them; empty ones stay empty. On an account that isn't
 * encrypted, texts stay as they are.
 */
export async function sealPost<Field extends string>(plain: Record<Field, string>): Promise<SealedPost<Field>> {
  const fields = { ...plain };
  if (!isSealedAccount()) return { fields, ete_index: 0 };
  const names = (Object.keys(plain) as Field[]).filter((name) => plain[name] !== "");
  const { ete_index, values } = await requireCipher().seal(names.map((name) => plain[name]));
  for (const [place, name] of names.entries()) fields[name] = values[place]!;
  return { fields, ete_index };
}

/** Seals the bytes of a file for an encrypted account. */
export async function sealBytes(bytes: Uint8Array<ArrayBuffer>): Promise<{ text: string; ete_index: number }> {
  const { ete_index, values } = await requireCipher().seal([bytes]);
  return { text: values[0]!, ete_index };
}

/**
 * Seals a whole item that has come into the encrypted account as it was elsewhere. Whoever saves one of its texts calls this first: a
 * single sealed text among open ones would show as garble.
 */
export async function sealItem(record: StackRecord): Promise<void> {
  if (isSealedAccount() && !record.ete_index) await requireCipher().sealItem(record);
}

/** Opens a sealed value; null without its key. */
export async function openSealed(value: string, eteIndex: number): Promise<Plain | null> {
  return (await openTogether([value], eteIndex))?.[0] ?? null;
}

/** Opens the sealed texts of one item, all with the same key; null when there is none that does. */
export async function openTogether(values: readonly string[], eteIndex: number): Promise<Plain[] | null> {
  return (await cipher?.open(values, eteIndex)) ?? null;
}

/** Which of an account's keys this device lacks. One that isn't encrypted needs none. */
export async function missingKeys(account: LockedAccount): Promise<readonly WhichKey[]> {
  const { key_check, key_check_old } = account;
  if (cipher) {
    const missing = cipher.missingKeys(account);
    if (key_check || key_check_old) return missing;
    // Nobody waits while keys are forgotten that nothing needs any more.
    missing.catch((error) => console.error("Keys of earlier times could not be forgotten.", error));
    return [];
  }
  return [...(key_check ? ["current" as const] : []), ...(key_check_old ? ["previous" as const] : [])];
}

/** Asks for the account's key. Without encryption in the page, nobody gets in. */
export async function unlock(account: LockedAccount, which: WhichKey): Promise<UnlockResult> {
  return (await cipher?.unlock(account, which)) ?? { unlocked: false };
}

/**
 * Puts away what this device keeps of an account that somebody signs out of. Answers whether it is gone: whoever asks for it tells if
 * not, and keeps nobody signed in.
 */
export async function forgetKeys(accountHash = AppState.bookmarks.hash ?? ""): Promise<boolean> {
  return (await cipher?.forget(accountHash)) ?? true;
}

/** Seals a text of an encrypted account that waits on this device. */
export async function sealForDevice(text: string): Promise<string> {
  return requireCipher().sealForDevice(text);
}

/** Opens a text that has waited on this device. */
export async function openFromDevice(sealed: string): Promise<string> {
  return requireCipher().openFromDevice(sealed);
}

function requireCipher(): Cipher {
  if (cipher) return cipher;
  // Better not saved than saved for everybody to read.
  throw new Error("Nothing in this page can seal texts for the encrypted account.");
}
