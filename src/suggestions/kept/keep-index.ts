/** Has the open account's index kept on this device, or what is kept deleted. */
import { encryptionHooks, Vault } from "../../encryption/index.ts";
import { AppState, type BookmarksState, onAccountChange } from "../../server/state/index.ts";
import type { IndexClient } from "../worker/client.ts";
import {
  getFolderRecommendationCacheKey,
  isFolderRecommendationPersistenceEnabled,
  onPersistenceChoice,
} from "./keep-choice.ts";

const account = AppState.bookmarks as BookmarksState;

/** The key for the open account's copy, or null where there is to be none. */
export function keyOfOpenAccount(): Promise<CryptoKey | null> {
  return getFolderRecommendationCacheKey(account.hash, Boolean(account.key_check), () => Vault.get("key"));
}

export class KeptIndex {
  readonly #client: IndexClient;

  constructor(client: IndexClient) {
    this.#client = client;
  }

  /** Begins to keep a copy. Answers whether that is possible. */
  async configure(): Promise<boolean> {
    const { hash } = account;
    const key = await keyOfOpenAccount().catch((error: unknown) => {
      console.error("The key for the kept folder index could not be read.", error);
      return null;
    });
    // Another account may be open by now.
    return key !== null && hash === account.hash && hash === this.#client.accountId && this.#client.keepCopy(key);
  }

  /** Deletes an account's copy, the open one's unless another is named, and keeps none until told. Answers whether it is gone. */
  async clear(accountId = account.hash): Promise<boolean> {
    if (!accountId) return false;
    try {
      if (accountId === this.#client.accountId) await this.#client.keepCopy(null);
      const { FolderRecommendationCache } = await import("./copy-store.ts");
      await new FolderRecommendationCache(accountId).clear();
      return true;
    } catch (error) {
      console.error("The kept folder index could not be deleted.", error);
      return false;
    }
  }

  /** Follows the account's key, and what other windows choose. */
  follow(visit: AbortSignal): void {
    // Awaited: what was sealed with a key is gone before there is another one.
    const followKey = ({ step }: { step: string }) => {
      if (step === "key-changes") return this.clear();
      return step === "key-changed" ? this.configure() : undefined;
    };
    onAccountChange("encryption", followKey, visit);
    const followChoice = async () =>
      (await isFolderRecommendationPersistenceEnabled(account.hash)) ? this.configure() : this.clear();
    onPersistenceChoice(() => account.hash, followChoice, visit);
    // Stays for the page: accounts are also left where none is open.
    encryptionHooks.forgetAccountData.add(this.#forget);
  }

  readonly #forget = async (accountId: string) => {
    if (!(await this.clear(accountId))) throw new Error("The kept folder index could not be deleted.");
  };
}
