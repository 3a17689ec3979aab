/** Stores the open account's index on this device, or deletes it. */
import { encryptionHooks, Vault } from "../../encryption/index.ts";
import { account, onAccountChange } from "../../server/state/index.ts";
import type { IndexClient } from "../worker/client.ts";
import {
  getFolderRecommendationCacheKey,
  isFolderRecommendationPersistenceEnabled,
  onPersistenceChoice,
} from "./keep-choice.ts";

/** The key for the open account's copy, or null if there shouldn't be one */
export function keyOfOpenAccount(): Promise<CryptoKey | null> {
  return getFolderRecommendationCacheKey(account.hash, Boolean(account.key_check), () => Vault.get("key"));
}

export class KeptIndex {
  readonly #client: IndexClient;

  constructor(client: IndexClient) {
    this.#client = client;
  }

  /** Starts to keep a copy of the open account's index. Resolves with whether that is possible. */
  async configure(): Promise<boolean> {
    const { hash } = account;
    const key = await keyOfOpenAccount().catch((error: unknown) => {
      console.error("The key for the stored folder index could not be read.", error);
      return null;
    });
    // Another account may be open by now.
    return key !== null && hash === account.hash && hash === this.#client.accountId && this.#client.keepCopy(key);
  }

  /**
   * Deletes an account's copy, by default that of the open account, and keeps none until `configure` is called.
   * Resolves with whether that worked.
   */
  async clear(accountId = account.hash): Promise<boolean> {
    if (!accountId) return false;
    try {
      if (accountId === this.#client.accountId) await this.#client.keepCopy(null);
      const { FolderRecommendationCache } = await import("./copy-store.ts");
      await new FolderRecommendationCache(accountId).clear();
      return true;
    } catch (error) {
      console.error("The stored folder index could not be deleted.", error);
      return false;
    }
  }

  /** Follows changes of the account's key, and of the setting in other windows. */
  follow(visit: AbortSignal): void {
    // Awaited, so that everything encrypted with the old key is deleted before there is a new one.
    const followKey = ({ step }: { step: string }) => {
      if (step === "key-changes") return this.clear();
      return step === "key-changed" ? this.configure() : undefined;
    };
    onAccountChange("encryption", followKey, visit);
    const followChoice = async () =>
      (await isFolderRecommendationPersistenceEnabled(account.hash)) ? this.configure() : this.clear();
    onPersistenceChoice(() => account.hash, followChoice, visit);
    // Registered for the lifetime of the page, because accounts can be left while none is open.
    encryptionHooks.forgetAccountData.add(this.#forget);
  }

  readonly #forget = async (accountId: string) => {
    if (!(await this.clear(accountId))) throw new Error("The stored folder index could not be deleted.");
  };
}
