/** `etee`: encrypts values that the open account saves, and decrypts stored ones. */
import { createReadGuard } from "../../server/requests/index.ts";
import { isSealedAccount, type Plain } from "../../server/state/index.ts";
import { decryptValue, encryptValue } from "./end-to-end-crypto.ts";
import { Vault } from "./key-vault.ts";

export const etee = {
  /**
   * The value as it may be saved: encrypted if the account is, or with `force`. An empty text stays empty. Rejects
   * without a key, or if the account was closed in the meantime.
   */
  async set<Value extends Plain>(value: Value, force = false): Promise<Value | string> {
    if (value === "" || !(force || isSealedAccount())) return value;
    const guard = createReadGuard();
    const key = await guard.waitView(Vault.get("key"));
    if (!key) throw new Error("The account's key is missing.");
    return guard.waitView(encryptValue(key, value));
  },

  /** Decrypts a value with a key, by default the account's current one. Without a key, returns the value unchanged. */
  async get(value: string, key?: CryptoKey | null): Promise<Plain> {
    if (!value) return value;
    const used = key ?? (await Vault.get("key"));
    return used ? decryptValue(used, value) : value;
  },
};
