/**
 * The implementation of `sealing` for everything that saves or shows texts: encrypts with the open account's key, and
 * decrypts.
 */
import { AppState, type Cipher, type Plain } from "../../server/state/index.ts";
import { encryptionHooks } from "../encryption-hooks.ts";
import { sealPlainItem } from "../items/seal-plain-item.ts";
import { areKeysAssigned, assignKeys } from "./account-keys.ts";
import { clearLocalAccountData } from "./clear-account-data.ts";
import { deviceKey } from "./device-secret.ts";
import { decryptValue, encryptValue, isWrongKey } from "./end-to-end-crypto.ts";
import { Vault } from "./key-vault.ts";

async function openAll(values: readonly string[], key: CryptoKey): Promise<Plain[] | null> {
  try {
    return await Promise.all(values.map((value) => decryptValue(key, value)));
  } catch (error) {
    if (isWrongKey(error)) return null;
    throw error;
  }
}

/** The purpose of the device key that encrypts unsaved text on this device */
const WAITING_WORDS = "seal waiting words";

export const accountCipher: Cipher = {
  async seal(values) {
    for (;;) {
      const { ete_index = 0, hash } = AppState.bookmarks;
      const revision = await Vault.getRevision("key", hash);
      const key = await Vault.get("key", hash);
      if (!key || !ete_index) throw new Error("The account's key is missing.");
      const sealed = await Promise.all(values.map((value) => encryptValue(key, value)));
      // Text encrypted with the previous key must not be sent: the server would refuse it or, worse, accept it.
      const isCurrent = hash !== AppState.bookmarks.hash || ete_index === AppState.bookmarks.ete_index;
      if (isCurrent && revision === (await Vault.getRevision("key", hash))) return { values: sealed, ete_index };
    }
  },

  async open(values, eteIndex) {
    const [current, previous] = await Promise.all([Vault.get("key"), Vault.get("key_old")]);
    const isCurrent = eteIndex === AppState.bookmarks.ete_index;
    for (const key of isCurrent ? [current, previous] : [previous, current]) {
      const open = key && (await openAll(values, key));
      if (open) return open;
    }
    return null;
  },

  async missingKeys(account) {
    const { key_check, key_check_old } = account;
    if (!(await areKeysAssigned(account))) await assignKeys(account);
    const isMissing = async (check: string | undefined, name: "key" | "key_old") => check && !(await Vault.get(name));
    return [
      ...((await isMissing(key_check, "key")) ? ["current" as const] : []),
      ...((await isMissing(key_check_old, "key_old")) ? ["previous" as const] : []),
    ];
  },

  async unlock(account, which) {
    return (await encryptionHooks.askForKey?.(account, which)) ?? { unlocked: false };
  },

  forget: clearLocalAccountData,

  sealItem: sealPlainItem,

  async sealForDevice(text) {
    return encryptValue(await deviceKey(WAITING_WORDS), text);
  },

  async openFromDevice(sealed) {
    return (await decryptValue(await deviceKey(WAITING_WORDS), sealed)) as string;
  },
};
