/**
 * Determines which key is which, and which of them the device has stored. Only the key checks decide: the key that
 * decrypts the account's current check is the current key, the one that decrypts the previous check is the previous
 * key, and all others are deleted.
 */
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { AppState } from "../../server/state/index.ts";
import { matchesKeyCheck } from "./key-check.ts";
import { KEY_SLOTS, type KeySlot, type RememberedKey, Vault } from "./key-vault.ts";

/** How long a device stores a key, in seconds */
const REMEMBERED_FOR = 60 * 86_400;

/** The values for checking an account's keys */
export interface KeyChecks {
  key_check?: string;
  key_check_old?: string;
}

/** A change of an account to its first key, to another one, or to none */
export interface KeyChange {
  /** The new key; null turns encryption off. It must be extractable if it is to be stored. */
  key: CryptoKey | null;
  key_check: string;
  key_check_old: string;
  ete_index: number;
}

/**
 * Stored copies of keys are only a convenience, so an error doesn't stop anything. Resolves with whether the step has
 * worked.
 */
async function tried(step: Promise<unknown>): Promise<boolean> {
  try {
    await step;
    return true;
  } catch (error) {
    reportCaughtError(error);
    return false;
  }
}

function isOver({ created }: RememberedKey): boolean {
  return secondsLeft(created) <= 0;
}

function secondsLeft(created: number): number {
  return REMEMBERED_FOR - (Math.floor(Date.now() / 1000) - created);
}

/** Stored keys that are being read for an account about to load */
let awaited: { account: string; copies: Promise<(RememberedKey | null)[]> } | undefined;

/**
 * Starts reading an account's stored keys while the account is still loading, because decrypting them takes a while.
 */
export function preloadKeys(account: string): void {
  awaited = { account, copies: Promise.all(KEY_SLOTS.map((name) => remembered(name, account))) };
}

/** The stored keys of the open account */
async function rememberedKeys(): Promise<(RememberedKey | null)[]> {
  const early = awaited && awaited.account === AppState.bookmarks.hash ? awaited.copies : undefined;
  // Used only once, because another window may change them.
  awaited = undefined;
  return early ?? Promise.all(KEY_SLOTS.map((name) => remembered(name)));
}

async function remembered(name: KeySlot, account?: string): Promise<RememberedKey | null> {
  try {
    return await Vault.select(name, account);
  } catch (error) {
    reportCaughtError(error);
    return null;
  }
}

async function slotThatProves(key: CryptoKey, checks: KeyChecks): Promise<KeySlot | undefined> {
  if (await matchesKeyCheck(key, checks.key_check)) return "key";
  return (await matchesKeyCheck(key, checks.key_check_old)) ? "key_old" : undefined;
}

/** Whether the keys in memory are exactly those of the checks */
export async function areKeysAssigned({ key_check, key_check_old }: KeyChecks): Promise<boolean> {
  for (const [name, check] of [
    ["key", key_check],
    ["key_old", key_check_old],
  ] as const) {
    const key = await Vault.get(name);
    if (check ? !key || !(await matchesKeyCheck(key, check)) : key) return false;
  }
  return Boolean(key_check || key_check_old);
}

/**
 * Assigns every available key to its slot, in memory and on the device. Keys that match no check or are too old are
 * deleted.
 */
export async function assignKeys(checks: KeyChecks): Promise<void> {
  const inMemory = await Promise.all(KEY_SLOTS.map((name) => Vault.get(name)));
  const onDevice = await rememberedKeys();
  const places = new Map<KeySlot, CryptoKey>();
  const copies = new Map<KeySlot, RememberedKey>();
  for (const copy of onDevice) {
    if (!copy || isOver(copy)) continue;
    const slot = await slotThatProves(copy.key, checks);
    if (!slot) continue;
    places.set(slot, copy.key);
    copies.set(slot, copy);
  }
  for (const key of inMemory) {
    const slot = key && (await slotThatProves(key, checks));
    if (slot) places.set(slot, key);
  }
  for (const [index, name] of KEY_SLOTS.entries()) {
    const key = places.get(name);
    if (!key) {
      if (inMemory[index]) await Vault.unset(name);
    } else if (key !== inMemory[index]) await Vault.set(name, key);
    const copy = copies.get(name);
    if (copy === onDevice[index] || (!copy && !onDevice[index])) continue;
    await tried(copy ? Vault.insert(name, copy.key, copy.created) : Vault.delete(name));
  }
}

/** Restores the keys that this device has stored. Resolves with whether the account's current key is among them. */
export async function restoreRememberedKey(checks: KeyChecks = AppState.bookmarks): Promise<boolean> {
  await assignKeys(checks);
  return (await Vault.get("key")) !== null;
}

/**
 * Adopts a change of keys that the server has confirmed. Key, check and generation change together, and the old key
 * becomes the previous one, including its stored copy. The new key is stored if requested.
 */
export async function applyKeyChange(change: KeyChange, options: { remember: boolean }): Promise<void> {
  const { ete_index, key, key_check, key_check_old } = change;
  const before = await Vault.get("key");
  const copy = await remembered("key");
  if (before) await Vault.set("key_old", before);
  await (key ? Vault.set("key", key) : Vault.unset("key"));
  // Code that was encrypting in the meantime notices one of the two changes.
  const key_changed = key ? Math.floor(Date.now() / 1000) : 0;
  Object.assign(AppState.bookmarks, { ete_index, key_changed, key_check, key_check_old });
  await tried(copy ? Vault.insert("key_old", copy.key, copy.created) : Vault.delete("key_old"));
  await rememberKey("key", options.remember ? key : null);
}

/** Stores a key on this device, or deletes the stored copy. Resolves with whether the device has a copy now. */
export async function rememberKey(name: KeySlot, key: CryptoKey | null): Promise<boolean> {
  if (key && (await tried(Vault.insert(name, key)))) return true;
  await tried(Vault.delete(name));
  return false;
}

/** Whether this device has stored the account's current key */
export async function hasRememberedKey(): Promise<boolean> {
  const copy = await remembered("key");
  return copy !== null && !isOver(copy);
}

/** For how many more whole days the key stays stored */
export async function rememberedKeyDaysLeft(): Promise<number> {
  const copy = await remembered("key");
  return copy ? Math.max(0, Math.floor(secondsLeft(copy.created) / 86_400)) : 0;
}

export async function forgetRememberedKey(): Promise<void> {
  await Vault.delete("key");
}
