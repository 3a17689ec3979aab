/** Decides when the device's copy of the index is written, and begins with it where it is good. Lives beside the index. */
import type { FolderRecommendationIndex } from "../index/folder-index.ts";
import type { KeptCopy, PriorityMode } from "../worker/messages.ts";
import type { RunAfter } from "../worker/run-after.ts";
import { IndexFiller, partsOfIndex } from "./copy-parts.ts";
import { FolderRecommendationCache } from "./copy-store.ts";

/** What the keeper sees of those who run the index. */
export interface KeeperHost {
  readonly index: FolderRecommendationIndex;
  /** Everything has come, and nothing waits. */
  isIdle(): boolean;
  isAsked(): boolean;
  mode(): PriorityMode;
  readonly later: RunAfter;
}

/** After the last change a write waits for so long, and a copy that is read pauses after each part, in milliseconds. */
const DELAYS: Record<PriorityMode, readonly [write: number, read: number]> = {
  background: [250, 0],
  interactive: [5000, 40],
  import: [2500, 12],
  normal: [1500, 4],
  foreground: [1500, 4],
};
/** Copies of so many links are written only while nobody sees the page. */
const LARGE = 5000;

export class CopyKeeper {
  readonly #host: KeeperHost;
  #cache: FolderRecommendationCache | undefined;
  #checkpoint = "";
  /** What the device has. */
  #kept: { generation: number; checkpoint: string } | undefined;
  #isWriting = false;
  /** A device that keeps nothing isn't asked again before something has changed. */
  #hasFailed = false;
  #cancelWrite: (() => void) | undefined;

  constructor(host: KeeperHost) {
    this.#host = host;
  }

  /** Keeps a copy from now on, or none. Rejects where the device can't. */
  async configure(copy: KeptCopy | null): Promise<void> {
    this.end();
    this.#cache = this.#kept = undefined;
    if (!copy) return;
    const cache = new FolderRecommendationCache(copy.accountId, copy.key);
    await cache.open();
    this.#cache = cache;
    this.follow(copy.checkpoint);
  }

  /** Fills the index from the copy; answers false where none is good for this state, and leaves the index empty then. */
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
      console.warn("The kept folder index can't be used.", error);
      index.reset();
      return false;
    }
  }

  /** The index has followed the account's log up to here. */
  follow(checkpoint: string): void {
    this.#checkpoint = checkpoint;
    this.#hasFailed = false;
    this.writeSoon();
  }

  /** Writes the copy when it is old and nothing happens for a while. */
  writeSoon(): void {
    this.end();
    const isGood = this.#kept?.checkpoint === this.#checkpoint && this.#kept.generation === this.#host.index.generation;
    if (!this.#cache || this.#hasFailed || isGood) return;
    this.#cancelWrite = this.#host.later(DELAYS[this.#host.mode()][0], () => void this.#write(this.#cache!));
  }

  /** Writes nothing more until it is told something. */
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
      console.warn("The folder index could not be kept.", error);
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
