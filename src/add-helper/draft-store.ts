/** Keeps the draft of a new bookmark on this device, one for each account, until the bookmark is saved. */
import type { AccountSaveGuard } from "../server/requests/index.ts";
import { keepText, keptTextKey, keptTexts } from "../server/state/index.ts";
import type { FolderRecommendationDraft } from "../suggestions/index.ts";

/** Whichever opening of the form has begun it: none reads a draft that is older than the last one kept. */
let lastWrite: Promise<unknown> = Promise.resolve();

export class DraftStore {
  readonly #account: Pick<AccountSaveGuard, "isCurrent">;
  readonly #key = keptTextKey("draft", "");

  /** Of the open account. Once that has been left, nothing more is read or written. */
  constructor(account: Pick<AccountSaveGuard, "isCurrent">) {
    this.#account = account;
  }

  /** What is kept; nothing when there is none that can be read. */
  async load(): Promise<Partial<FolderRecommendationDraft> | undefined> {
    await lastWrite;
    if (!this.#account.isCurrent()) return undefined;
    const [kept] = await keptTexts("draft");
    try {
      return kept && (JSON.parse(kept.text) ?? undefined);
    } catch (error) {
      console.error("The draft of a new bookmark could not be read.", error);
      return undefined;
    }
  }

  /** Keeps the draft as it is now. Resolves with whether that was done; without its key an encrypted account keeps none. */
  save(draft: FolderRecommendationDraft): Promise<boolean> {
    return this.#write(JSON.stringify(draft));
  }

  /** Resolves with whether nothing is kept any more. */
  remove(): Promise<boolean> {
    return this.#write("");
  }

  async #write(text: string): Promise<boolean> {
    if (!this.#account.isCurrent()) return false;
    const written = keepText(this.#key, text);
    lastWrite = written;
    return written;
  }
}
