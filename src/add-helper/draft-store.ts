/** Stores the draft of a new bookmark on this device, one for each account, until the bookmark is saved. */
import type { AccountSaveGuard } from "../server/requests/index.ts";
import { readUnsavedTexts, storeUnsavedText, unsavedTextKey } from "../server/state/index.ts";
import type { FolderRecommendationDraft } from "../suggestions/index.ts";

/** Shared by all openings of the form, so that none reads an outdated draft */
let lastWrite: Promise<unknown> = Promise.resolve();

export class DraftStore {
  readonly #account: Pick<AccountSaveGuard, "isCurrent">;
  readonly #key = unsavedTextKey("draft", "");

  /** The open account. After it has been closed, nothing is read or written. */
  constructor(account: Pick<AccountSaveGuard, "isCurrent">) {
    this.#account = account;
  }

  /** The stored draft; undefined if there is none or it can't be decrypted */
  async load(): Promise<Partial<FolderRecommendationDraft> | undefined> {
    await lastWrite;
    if (!this.#account.isCurrent()) return undefined;
    const [kept] = await readUnsavedTexts("draft");
    try {
      return kept && (JSON.parse(kept.text) ?? undefined);
    } catch (error) {
      console.error("The draft of a new bookmark could not be read.", error);
      return undefined;
    }
  }

  /**
   * Stores the current draft. Resolves with whether that was done; an encrypted account stores none without its key.
   */
  save(draft: FolderRecommendationDraft): Promise<boolean> {
    return this.#write(JSON.stringify(draft));
  }

  /** Resolves with whether the draft was deleted. */
  remove(): Promise<boolean> {
    return this.#write("");
  }

  async #write(text: string): Promise<boolean> {
    if (!this.#account.isCurrent()) return false;
    const written = storeUnsavedText(this.#key, text);
    lastWrite = written;
    return written;
  }
}
