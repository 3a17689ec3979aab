/** `etee`: seals what the open account saves, and opens what it has stored. */
import { createReadGuard } from "../../server/requests/index.ts";
import { isSealedAccount, type Plain } from "../../server/state/index.ts";
import { decryptValue, encryptValue } from "./end-to-end-crypto.ts";
import { Vault } from "./key-vault.ts";

export const etee = {
  /**
   * The value as it may be saved: sealed where the account is encrypted, or with `force`. The empty text stays empty. Rejects without
   * a key, and when the account has been left meanwhile.
   */
  async set<Value extends Plain>(value: Value, force = false): Promise<Value | string> {
    if (value === "" || !(force || isSealedAccount())) return value;
    const guard = createReadGuard();
    const key = await guard.waitView(Vault.get("key"));
    if (!key) throw new Error("The account's key is missing.");
    return guard.waitView(encryptValue(key, value));
  },

  /** Opens a value with a key, the account's current one unless given. Without any, the value comes back as it is. */
  async get(value: string, key?: CryptoKey | null): Promise<Plain> {
    if (!value) return value;
    const used = key ?? (await Vault.get("key"));
    return used ? decryptValue(used, value) : value;
  },
};
