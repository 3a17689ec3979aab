/** Decides when the index is written to the device, and loads the stored copy if it is valid. Runs beside the index. */
import type { FolderRecommendationIndex } from "../index/folder-index.ts";
import type { KeptCopy, PriorityMode } from "../worker/messages.ts";
import type { RunAfter } from "../worker/run-after.ts";
import { IndexFiller, partsOfIndex } from "./copy-parts.ts";
import { FolderRecommendationCache } from "./copy-store.ts";

/** The interface of the code that runs the index */
export interface KeeperHost {
  readonly index: FolderRecommendationIndex;
  /** Whether everything has arrived and nothing is waiting */
  isIdle(): boolean;
  isAsked(): boolean;
  mode(): PriorityMode;
  readonly later: RunAfter;
}

/** The delay between the last change and writing, and the pause after each part when reading a copy, in milliseconds */
const DELAYS: Record<PriorityMode, readonly [write: number, read: number]> = {
  background: [250, 0],
  interactive: [5000, 40],
  import: [2500, 12],
  normal: [1500, 4],
  foreground: [1500, 4],
};
/** Copies with more links than this are only written while the page is hidden. */
const LARGE = 5000;

export class CopyKeeper {
  readonly #host: KeeperHost;
  #cache: FolderRecommendationCache | undefined;
  #checkpoint = "";
  /** The state stored on the device */
  #kept: { generation: number; checkpoint: string } | undefined;
  #isWriting = false;
  /** After a failure, storing is only tried again when something has changed. */
  #hasFailed = false;
  #cancelWrite: (() => void) | undefined;

  constructor(host: KeeperHost) {
    this.#host = host;
  }

  /** Starts storing a copy, or stops it with null. Rejects if the device doesn't support it. */
  async configure(copy: KeptCopy | null): Promise<void> {
    this.end();
    this.#cache = this.#kept = undefined;
    if (!copy) return;
    const cache = new FolderRecommendationCache(copy.accountId, copy.key);
    await cache.open();
    this.#cache = cache;
    this.follow(copy.checkpoint);
  }

  /**
   * Fills the index from the copy. If there is no valid copy for this state, leaves the index empty and resolves with
   * false.
   */
  async restore(copy: KeptCopy): Promise<boolean> {
    const { index, later } = this.#host;
    try {
      await this.configure(copy);
      const filler = new IndexFiller(index);
      const isRestored = await this.#cache!.restore(copy.checkpoint, (part) => {
        filler.take(part);
        const pause = this.#host.isAsked() ? 0 : DELAYS[this.#host.mode()][1];
        return pause ? new Promise((resolve) => void later(pause, resolve)) : undefined;
      });
      if (!isRestored) return false;
      filler.finish();
      this.#kept = { generation: index.generation, checkpoint: copy.checkpoint };
      return true;
    } catch (error) {
      console.warn("The stored folder index can't be used.", error);
      index.reset();
      return false;
    }
  }

  /** The index contains all changes up to this position of the account's log. */
  follow(checkpoint: string): void {
    this.#checkpoint = checkpoint;
    this.#hasFailed = false;
    this.writeSoon();
  }

  /** Writes the copy if it is outdated and nothing happens for a while. */
  writeSoon(): void {
    this.end();
    const isGood = this.#kept?.checkpoint === this.#checkpoint && this.#kept.generation === this.#host.index.generation;
    if (!this.#cache || this.#hasFailed || isGood) return;
    this.#cancelWrite = this.#host.later(DELAYS[this.#host.mode()][0], () => void this.#write(this.#cache!));
  }

  /** Writes nothing more until the next call. */
  end(): void {
    this.#cancelWrite?.();
    this.#cancelWrite = undefined;
  }

  async #write(cache: FolderRecommendationCache): Promise<void> {
    const { index } = this.#host;
    const { generation } = index;
    const checkpoint = this.#checkpoint;
    const isWanted = () =>
      cache === this.#cache && generation === index.generation && this.#host.isIdle() && this.#isGoodMoment();
    if (this.#isWriting || !isWanted()) return;
    this.#isWriting = true;
    try {
      const isSame = this.#kept?.generation === generation;
      const isWritten =
        (isSame && (await cache.confirm(this.#kept!.checkpoint, checkpoint))) ||
        (await cache.write(checkpoint, partsOfIndex(index), isWanted));
      if (isWritten && cache === this.#cache) this.#kept = { generation, checkpoint };
    } catch (error) {
      console.warn("The folder index could not be stored.", error);
      this.#hasFailed = true;
    } finally {
      this.#isWriting = false;
    }
  }

  #isGoodMoment(): boolean {
    const mode = this.#host.mode();
    return mode === "background" || (mode !== "interactive" && this.#host.index.bookmarks.size <= LARGE);
  }
}
