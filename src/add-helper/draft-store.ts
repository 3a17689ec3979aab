/** Keeps the draft of a new bookmark on this device, one for each account, until the bookmark is saved. */
import { codeOf, REQUEST_CANCELED } from "../core/errors/index.ts";
import { localStorageArea } from "../core/storage/index.ts";
import type { createReadGuard } from "../server/requests/index.ts";
import { isSealedAccount, openSealed, sealPost } from "../server/state/index.ts";
import type { FolderRecommendationDraft } from "../suggestions/index.ts";

const PREFIX = "dovenix-new-bookmark-";

/** The draft of an encrypted account. */
interface SealedDraft {
  sealed: string;
  ete_index: number;
}

type StoredDraft = Partial<FolderRecommendationDraft>;

/** One after the other, whichever opening of the form has asked: none reads a draft that is older than the last one stored. */
let last: Promise<unknown> = Promise.resolve();

function inTurn<Result>(step: () => Promise<Result>): Promise<Result> {
  const result = last.then(step);
  last = result.catch(() => {});
  return result;
}

export class DraftStore {
  readonly #account: ReturnType<typeof createReadGuard>;
  readonly #key: string;

  /** Once the account has been left, nothing is read or written any more. */
  constructor(account: ReturnType<typeof createReadGuard>) {
    this.#account = account;
    this.#key = PREFIX + account.hash;
  }

  /** What is stored; nothing when there is none that can be read. */
  load(): Promise<StoredDraft | undefined> {
    return inTurn(async () => {
      try {
        const text = await localStorageArea.get(this.#key);
        if (!text || !this.#account.isCurrent()) return undefined;
        const stored = JSON.parse(text) as StoredDraft | SealedDraft | null;
        if (!stored || !("sealed" in stored)) return stored ?? undefined;
        const opened = await openSealed(stored.sealed, stored.ete_index);
        return typeof opened === "string" ? (JSON.parse(opened) as StoredDraft) : undefined;
      } catch (error) {
        if (this.#account.isCurrent()) console.error("The draft of a new bookmark could not be read.", error);
        return undefined;
      }
    });
  }

  /** Stores the draft as it is now. Resolves with whether it is stored; of an encrypted account it isn't without a key. */
  save(draft: FolderRecommendationDraft): Promise<boolean> {
    const text = JSON.stringify(draft);
    return this.#change(async () => {
      const value = isSealedAccount() ? await seal(text) : text;
      if (value === undefined || !this.#account.isCurrent()) return false;
      await localStorageArea.set(this.#key, value);
      return true;
    }, "Could not save the local add draft.");
  }

  /** Resolves with whether nothing is stored any more. */
  remove(): Promise<boolean> {
    return this.#change(async () => {
      await localStorageArea.remove(this.#key);
      return true;
    }, "Could not remove the local add draft.");
  }

  #change(step: () => Promise<boolean>, message: string): Promise<boolean> {
    return inTurn(async () => {
      if (!this.#account.isCurrent()) return false;
      try {
        return await step();
      } catch (error) {
        if (this.#account.isCurrent() && codeOf(error) !== REQUEST_CANCELED) console.error(message, error);
        return false;
      }
    });
  }
}

async function seal(draft: string): Promise<string | undefined> {
  try {
    const { ete_index, fields } = await sealPost({ draft });
    return JSON.stringify({ sealed: fields.draft, ete_index } satisfies SealedDraft);
  } catch {
    // Better not kept than kept for everybody to read.
    return undefined;
  }
}
