/** Whether this device stores the folder index of an account: a setting of the device, on by default */
import { localStorageArea } from "../../core/storage/index.ts";

const KEY = "dovenix-folder-recommendation-persistence-v1:";
const OFF = "off";

type Store = Pick<typeof localStorageArea, "get" | "set" | "remove">;

function keyOf(accountId: string): string {
  if (!accountId) throw new Error("There is no account whose folder suggestions could be stored.");
  return KEY + accountId;
}

export async function isFolderRecommendationPersistenceEnabled(
  accountId: string,
  store: Store = localStorageArea,
): Promise<boolean> {
  return (await store.get(keyOf(accountId))) !== OFF;
}

/** Saves the choice and returns it. */
export async function setFolderRecommendationPersistence(
  accountId: string,
  isOn: boolean,
  store: Store = localStorageArea,
): Promise<boolean> {
  const key = keyOf(accountId);
  await (isOn ? store.remove(key) : store.set(key, OFF));
  return isOn;
}

/** For an account that no longer exists */
export async function clearFolderRecommendationPersistence(
  accountId: string,
  store: Store = localStorageArea,
): Promise<void> {
  await store.remove(keyOf(accountId));
}

/** The key that protects the copy; null if the account isn't encrypted or the user doesn't want a copy */
export async function getFolderRecommendationCacheKey(
  accountId: string,
  isEncrypted: boolean,
  getKey: () => Promise<CryptoKey | null>,
  store: Store = localStorageArea,
): Promise<CryptoKey | null> {
  if (!isEncrypted || !(await isFolderRecommendationPersistenceEnabled(accountId, store))) return null;
  return getKey();
}

/** Calls back when another window has changed the setting for this account. */
export function onPersistenceChoice(accountId: () => string, listener: () => unknown, signal: AbortSignal): void {
  const follow = ({ key }: StorageEvent) => {
    if (accountId() && key === keyOf(accountId())) void listener();
  };
  window.addEventListener("storage", follow, { signal });
}
