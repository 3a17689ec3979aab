/**
 * Runs the index of one account. It processes the page's messages in order, in short turns with pauses in between, so
 * that the page stays responsive. It runs in the worker, or in the page if there can be no worker.
 */
import type { FolderRecommendationCatalog, RecommendationAnswer } from "../engine/recommendations.ts";
import { FolderRecommendationIndex } from "../index/folder-index.ts";
import { CopyKeeper } from "../kept/copy-keeper.ts";
import type { FolderRecommendationMessage, FolderRecommendationReply, KeptCopy, PriorityMode } from "./messages.ts";
import { type RunAfter, runAfter } from "./run-after.ts";

/** How long a turn works, and how long the next one waits, in milliseconds */
interface Pace {
  readonly workMs: number;
  readonly delayMs: number;
}

const NORMAL: Pace = { workMs: 4, delayMs: 20 };
const FAST: Pace = { workMs: 12, delayMs: 0 };
const PACES: Record<PriorityMode, Pace> = {
  interactive: { workMs: 2, delayMs: 40 },
  import: { workMs: 6, delayMs: 12 },
  background: FAST,
  normal: NORMAL,
  foreground: NORMAL,
};

export interface RunnerOptions {
  catalog: Partial<FolderRecommendationCatalog>;
  post(reply: FolderRecommendationReply): void;
  /** An upper limit for each step, for an index that runs in the page itself */
  longestTurn?: number;
  later?: RunAfter;
  /** Whether it may store a copy on the device */
  keepsCopies?: boolean;
}

type Work = Extract<FolderRecommendationMessage, { type: "batch" | "build" | "query" | "tag-query" }>;

export class IndexRunner {
  readonly index: FolderRecommendationIndex;
  readonly #options: RunnerOptions & { later: RunAfter };
  #mode: PriorityMode = "normal";
  #isAwaited = false;
  #work: Work[] = [];
  /** How many items of the first batch have been processed */
  #done = 0;
  /** The running answer to the first request */
  #answer: Generator<void, RecommendationAnswer> | undefined;
  /** Whether all items have been received */
  #isComplete = false;
  /** The index is being loaded from the device's copy, so everything else waits. */
  #isRestoring = false;
  #cancelTurn: (() => void) | undefined;
  readonly #keeper: CopyKeeper | undefined;

  constructor(options: RunnerOptions) {
    this.#options = { later: runAfter, ...options };
    this.index = new FolderRecommendationIndex(options.catalog);
    if (!options.keepsCopies) return;
    this.#keeper = new CopyKeeper({
      index: this.index,
      isIdle: () => this.#isComplete && !this.#isRestoring && !this.#work.length && this.index.hasLocations,
      isAsked: () => this.#isAsked(),
      mode: () => this.#mode,
      later: this.#options.later,
    });
  }

  receive(message: FolderRecommendationMessage): void {
    switch (message.type) {
      case "set-priority":
        this.#mode = message.priority;
        this.#isAwaited = message.isAwaited;
        this.#keeper?.writeSoon();
        break;
      case "batch":
      case "build":
      case "query":
      case "tag-query":
        this.#work.push(message);
        break;
      case "hydrate":
        void this.#restore(message);
        break;
      case "configure-cache":
        void this.#keepCopy(message);
        break;
      case "checkpoint":
        this.#keeper?.follow(message.checkpoint);
        break;
    }
    this.#takeTurnAfter(0);
  }

  /** Ends the runner permanently. */
  end(): void {
    this.#work = [];
    this.#cancelTurn?.();
    this.#keeper?.end();
  }

  async #restore(copy: KeptCopy): Promise<void> {
    this.#isRestoring = true;
    this.#isComplete = (await this.#keeper?.restore(copy)) === true;
    this.#isRestoring = false;
    this.#options.post({ type: this.#isComplete ? "cache-hydrated" : "cache-miss" });
    this.#takeTurnAfter(0);
  }

  async #keepCopy({ copy, requestId }: Extract<FolderRecommendationMessage, { type: "configure-cache" }>) {
    let success = this.#keeper !== undefined;
    await this.#keeper?.configure(copy).catch((error: unknown) => {
      console.warn("This device can't store the folder index.", error);
      success = false;
    });
    this.#options.post({ type: "cache-configured", requestId, success });
  }

  /** Takes the next turn immediately if it would have waited longer than `delay`. */
  #takeTurnAfter(delay: number): void {
    this.#cancelTurn?.();
    this.#cancelTurn = this.#options.later(delay, () => this.#takeTurn());
  }

  #takeTurn(): void {
    this.#cancelTurn = undefined;
    const { delayMs, workMs } = this.#pace();
    const end = performance.now() + workMs;
    let isBusy = true;
    while (isBusy && performance.now() < end) isBusy = this.#step();
    if (isBusy) this.#takeTurnAfter(delayMs);
    else this.#keeper?.writeSoon();
  }

  #pace(): Pace {
    const { longestTurn = Number.POSITIVE_INFINITY } = this.#options;
    const { delayMs, workMs } = this.#isAsked() ? FAST : PACES[this.#mode];
    return { delayMs, workMs: Math.min(workMs, longestTurn) };
  }

  #isAsked(): boolean {
    const isLearning = !this.#isComplete && this.#isAwaited;
    return isLearning || this.#work.some(({ type }) => type === "query" || type === "tag-query");
  }

  /** Does a small part of the work. Returns false if there is none. */
  #step(): boolean {
    if (this.#isRestoring) return false;
    // Until all items have arrived, requests have to wait for them.
    const place = this.#isComplete ? 0 : this.#work.findIndex(({ type }) => type === "batch" || type === "build");
    const work = this.#work[place];
    if (work?.type === "batch") {
      if (!this.#done) this.#options.post({ type: "batch-taken" });
      if (this.#processItem(work)) return true;
      this.#done = 0;
    } else if (work?.type === "build") {
      this.#isComplete = true;
    } else if (!this.#isComplete) {
      return false;
    } else if (!this.index.hasLocations) {
      this.index.locate();
      this.#options.post({ type: "index-ready", generation: this.index.generation });
      return true;
    } else if (!work) {
      return false;
    } else if (!this.#tryAnswer(work)) {
      return true;
    }
    this.#work.splice(place, 1);
    return true;
  }

  /** Processes the next item. Returns false when the batch has no more items. */
  #processItem({ removed = [], stacks }: Extract<Work, { type: "batch" }>): boolean {
    const item = stacks[this.#done];
    if (!item) {
      if (removed.length) this.index.remove(removed);
      return false;
    }
    this.#done++;
    try {
      this.index.upsert(item);
    } catch (error) {
      this.#options.post({ type: "item-failed", stackId: item.stack_id, error: nameOf(error) });
    }
    return true;
  }

  /** Continues with an answer. Returns true when it has been sent. */
  #tryAnswer(question: Extract<Work, { type: "query" | "tag-query" }>): boolean {
    const { requestId } = question;
    const { post } = this.#options;
    try {
      if (question.type === "tag-query") {
        const recommendations = this.index.recommendTags(question.options);
        post({ type: "tag-query-result", requestId, recommendations });
        return true;
      }
      this.#answer ??= this.index.answerFolderQuery(question.options);
      const { done, value } = this.#answer.next();
      if (!done) return false;
      post({ type: "query-result", requestId, recommendations: value });
    } catch (error) {
      post({ type: "query-failed", requestId, error: nameOf(error) });
    }
    this.#answer = undefined;
    return true;
  }
}

/** Only the name of an error, because its message may contain texts of bookmarks */
function nameOf(error: unknown): string {
  return error instanceof Error ? error.name : typeof error;
}
