/**
 * The page's connection to the folder index: sends it the open account in small steps, tells it about changes, and asks
 * it where bookmarks belong. `FolderRecommendationClient` is the page's instance.
 *
 * Building the index takes more memory than the page itself, and most visits never need it. So it is built shortly
 * before the first question and dropped some time after the last answer. Only an index whose copy is kept on the device
 * follows the account all the time.
 */
import { locateStackItem, type StackMap } from "../../../shared/bookmarks/index.ts";
import { reportCaughtError, reportClientError } from "../../core/error-reports/index.ts";
import type { TagSuggestions } from "../engine/tag-suggestions.ts";
import type { TagQuestion } from "../index/folder-index.ts";
import { type IndexStackRecord, toIndexStackRecord } from "../index/index-record.ts";
import type { FolderNavigatorRecommendations, FolderRecommendationRequest, FolderRecommender } from "../types.ts";
import type { FolderRecommendationMessage, FolderRecommendationReply, PriorityMode } from "./messages.ts";
import { runAfter } from "./run-after.ts";

export interface FolderRecommendationStatus {
  /** Questions are answered immediately. */
  readonly ready: boolean;
  /** Questions will never be answered. */
  readonly failed: boolean;
  readonly generation: number;
}

export interface AccountToIndex {
  accountId: string;
  /** Returns the current tree of the account. */
  tree(): StackMap;
  /** Which entry of the account's log the tree has reached */
  checkpoint: string;
  /** The index waits for this before it starts. */
  whenOpen?: Promise<unknown>;
  /** The key of the copy on this device, or null if none is kept */
  getKey?(): Promise<CryptoKey | null>;
}

/** The connection to the index */
export interface IndexPort {
  post(message: FolderRecommendationMessage): void;
  end(): void;
}

export interface IndexListener {
  onReply(reply: FolderRecommendationReply): void;
  onError(error: unknown): void;
}

/** Connects to an index, or throws if that is impossible. The client tries its ways in order. */
export type ConnectIndex = (listener: IndexListener) => IndexPort | Promise<IndexPort>;

interface Question {
  readonly message: Extract<FolderRecommendationMessage, { requestId: number }>;
  resolve(answer: unknown): void;
  reject(error: unknown): void;
}

/** How long one step may work, and how long to wait before the next one, in milliseconds */
const PACES: Record<PriorityMode, readonly [workMs: number, delayMs: number]> = {
  interactive: [1, 50],
  background: [4, 10],
  import: [2, 30],
  normal: [4, 20],
  foreground: [4, 20],
};
const MAX_IN_BATCH = 100;
const INPUT_EVENTS = ["keydown", "wheel", "pointerdown", "touchstart", "touchmove", "scroll"];
/** Input has priority until this long after the last event, in milliseconds. */
const INPUT_PAUSE = 250;
/** How long the index is kept after an answer, in milliseconds */
const IDLE_TIME = 5 * 60_000;
const IDLE: FolderRecommendationStatus = { ready: false, failed: false, generation: 0 };

export class IndexClient {
  readonly #ways: readonly ConnectIndex[];
  #account: AccountToIndex | undefined;
  /** Aborts everything that was started for the account. */
  #life = new AbortController();
  #status = IDLE;
  #port: IndexPort | undefined;
  #questions = new Map<number, Question>();
  #requestId = 0;
  readonly #listeners = new Set<(status: FolderRecommendationStatus) => void>();
  /** Items of the tree that haven't been sent yet */
  #walk: Iterator<IndexStackRecord> | undefined;
  #isBuildDue = false;
  /** Items that have changed since the tree was last sent, and those of them that were deleted */
  #changed = new Set<number>();
  #removed: number[] = [];
  /** Which entry of the account's log the index has reached */
  #checkpoint = "";
  #isCheckpointDue = false;
  #cancelStep: (() => void) | undefined;
  #mode: PriorityMode = "normal";
  #isImporting = false;
  #endInputPause: (() => void) | undefined;
  #isKept = false;
  /** Starts an index that is waiting for the first question. */
  #wake = () => {};

  constructor(ways: readonly ConnectIndex[]) {
    this.#ways = ways;
  }

  /** Starts with an account until the signal aborts. Does nothing if it has started with the same one before. */
  start(account: AccountToIndex, visit: AbortSignal): void {
    if (this.#account?.accountId === account.accountId || visit.aborted) return;
    this.reset();
    this.#account = account;
    this.#checkpoint = account.checkpoint;
    const { signal } = this.#life;
    visit.addEventListener("abort", () => this.reset(), { signal });
    this.#followInput(signal);
    void this.#begin(account, 0, signal);
  }

  /** Stops the index. Open questions are answered with null. */
  reset(): void {
    this.#life.abort();
    this.#life = new AbortController();
    this.#port?.end();
    this.#port = this.#account = this.#walk = undefined;
    this.#status = IDLE;
    this.#mode = "normal";
    this.#isImporting = this.#isCheckpointDue = this.#isBuildDue = this.#isKept = false;
    this.#changed.clear();
    this.#removed = [];
    this.#cancelStep?.();
    this.#cancelStep = this.#endInputPause = undefined;
    this.#listeners.clear();
    for (const { resolve } of this.#questions.values()) resolve(null);
    this.#questions.clear();
  }

  /** Whether questions will be answered, now or later */
  isOperational(): boolean {
    return this.#account !== undefined && !this.#status.failed;
  }

  /** The id of the indexed account, or "" */
  get accountId(): string {
    return this.#account?.accountId ?? "";
  }

  get status(): FolderRecommendationStatus {
    return this.#status;
  }

  /** Starts the index because a question may follow soon. */
  prepare(): void {
    this.#wake();
  }

  /** Reports every change of the status, and immediately if the index is ready. Returns a function that ends this. */
  subscribe(listener: (status: FolderRecommendationStatus) => void): () => void {
    this.#listeners.add(listener);
    this.#wake();
    if (this.#status.ready) listener(this.#status);
    else this.#sendPriority();
    return () => this.#listeners.delete(listener);
  }

  /** Asks for folders that suit a bookmark. */
  recommend({ draft, currentFolderId, limit, rootLabel, suppressExistingFolders }: FolderRecommendationRequest) {
    const options = { draft, currentFolderId, limit, rootLabel, suppressExistingFolders };
    const given = Object.fromEntries(Object.entries(options).filter(([, value]) => value !== undefined));
    return this.#ask<FolderNavigatorRecommendations>({ type: "query", requestId: ++this.#requestId, options: given });
  }

  /** Requests tag suggestions. */
  queryTags(options: TagQuestion): Promise<TagSuggestions | null> {
    return this.#ask<TagSuggestions>({ type: "tag-query", requestId: ++this.#requestId, options });
  }

  /** Returns a function that answers the folder navigator while this account is open; nothing if there is no index. */
  createRequestHandler(): FolderRecommender | undefined {
    if (!this.isOperational()) return undefined;
    const { signal } = this.#life;
    return async (request) => (signal.aborted ? null : this.recommend(request));
  }

  /** Starts or stops keeping a copy of the index on the device. Resolves with whether that worked. */
  async keepCopy(key: CryptoKey | null): Promise<boolean> {
    if (!this.#account || this.#status.failed || !(key || this.#port)) return false;
    this.#isKept = key !== null;
    const requestId = ++this.#requestId;
    const copy = key && { accountId: this.#account.accountId, checkpoint: this.#checkpoint, key };
    return (await this.#ask<boolean>({ type: "configure-cache", requestId, copy }).catch(() => false)) === true;
  }

  /**
   * Reports items that were changed, moved, added or deleted, up to this entry of the account's log. Their data are
   * read from the tree.
   */
  follow(stackIds: Iterable<number>, checkpoint: string): void {
    if (!this.#account) return;
    for (const id of stackIds) this.#changed.add(id);
    this.#checkpoint = checkpoint;
    this.#isCheckpointDue = true;
    if (this.#port && !this.#cancelStep) this.#stepAfter(0);
  }

  /** Reports that an import has started or ended. */
  setImportActive(isActive: boolean): void {
    this.#isImporting = isActive;
    this.#setMode(this.#usualMode());
  }

  /** Stops the current index and starts another. */
  #restart(account: AccountToIndex, way: number, signal: AbortSignal): void {
    this.#port?.end();
    this.#cancelStep?.();
    this.#port = this.#walk = this.#cancelStep = undefined;
    this.#setStatus(IDLE);
    void this.#begin(account, way, signal);
  }

  /** Connects to the index, trying one way after the other. Open questions are sent again. */
  async #begin(account: AccountToIndex, way: number, signal: AbortSignal): Promise<void> {
    await account.whenOpen;
    if (signal.aborted) return;
    const connect = this.#ways[way];
    if (!connect) {
      this.#fail();
      // Without a network, the code of the index couldn't be loaded.
      const retry = () => this.#restart(account, 0, signal);
      if (!navigator.onLine) window.addEventListener("online", retry, { once: true, signal });
      return;
    }
    const tryNextWay = (error: unknown) => {
      if (signal.aborted || this.#port !== port) return;
      console.error("The folder index could not be started, and is tried in another way.", error);
      reportCaughtError(error);
      this.#restart(account, way + 1, signal);
    };
    let cancelStop = () => {};
    const stopWhenIdle = () => {
      cancelStop();
      cancelStop = runAfter(IDLE_TIME, () => {
        if (signal.aborted || this.#port !== port) return;
        if (this.#isWanted()) stopWhenIdle();
        else this.#restart(account, way, signal);
      });
    };
    let port: IndexPort | undefined;
    try {
      // Only the worker keeps a copy: an index that runs in the page has enough to do.
      const key = way ? null : await account.getKey?.().catch(logMissingKey);
      if (key) this.#isKept = true;
      if (!this.#isWanted()) await new Promise<void>((resolve) => (this.#wake = resolve));
      if (signal.aborted) return;
      port = await connect({
        onReply: (reply) => {
          if (signal.aborted || this.#port !== port) return;
          this.#take(reply);
          stopWhenIdle();
        },
        onError: tryNextWay,
      });
      if (signal.aborted) {
        port.end();
        return;
      }
      this.#port = port;
      this.#sendPriority();
      for (const { message } of this.#questions.values()) port.post(message);
      const copy = key && { accountId: account.accountId, checkpoint: this.#checkpoint, key };
      if (copy) port.post({ type: "hydrate", ...copy });
      else this.#feed();
      // Changes since then
      if (this.#isCheckpointDue) this.#stepAfter(0);
    } catch (error) {
      tryNextWay(error);
    }
  }

  #fail(): void {
    this.#setStatus({ ...IDLE, failed: true });
    for (const { reject } of this.#questions.values()) reject(new Error("The folder index has failed."));
    this.#questions.clear();
  }

  #setStatus(status: FolderRecommendationStatus): void {
    this.#status = status;
    if (status.ready || status.failed) for (const listener of [...this.#listeners]) listener(status);
  }

  #ask<Answer>(message: Question["message"]): Promise<Answer | null> {
    if (!this.#account) return Promise.resolve(null);
    if (this.#status.failed) return Promise.reject(new Error("The folder index has failed."));
    return new Promise((resolve, reject) => {
      this.#wake();
      this.#questions.set(message.requestId, {
        message,
        resolve: (answer) => resolve(answer as Answer | null),
        reject,
      });
      if (!this.#port) return;
      // The answer should include all earlier changes.
      if (this.#cancelStep) this.#step();
      this.#port.post(message);
    });
  }

  #take(reply: FolderRecommendationReply): void {
    switch (reply.type) {
      case "index-ready":
        this.#setStatus({ ready: true, failed: false, generation: reply.generation });
        break;
      case "cache-miss":
        this.#feed();
        break;
      case "batch-taken":
        if (this.#cancelStep) this.#stepAfter(this.#isAwaited() ? 0 : PACES[this.#mode][1]);
        break;
      case "query-result":
      case "tag-query-result":
        this.#settle(reply.requestId)?.resolve(reply.recommendations);
        break;
      case "cache-configured":
        this.#settle(reply.requestId)?.resolve(reply.success);
        break;
      case "query-failed":
        this.#settle(reply.requestId)?.reject(new Error(`No suggestions: ${reply.error}`));
        break;
      case "item-failed":
        reportClientError({
          kind: "error",
          error: new Error(`The folder index can't read item ${reply.stackId}: ${reply.error}`),
        });
        break;
    }
  }

  #settle(requestId: number): Question | undefined {
    const question = this.#questions.get(requestId);
    this.#questions.delete(requestId);
    return question;
  }

  /** Sends the whole tree. */
  #feed(): void {
    // The tree already includes these changes.
    this.#changed.clear();
    this.#walk = itemsOf(this.#account!.tree());
    this.#stepAfter(0);
  }

  #stepAfter(delay: number): void {
    this.#cancelStep?.();
    this.#cancelStep = runAfter(delay, () => this.#step());
  }

  /** Sends some items. If somebody is waiting for an answer, the steps follow each other faster, but none is longer. */
  #step(): void {
    this.#cancelStep?.();
    this.#cancelStep = undefined;
    const port = this.#port!;
    const [workMs] = PACES[this.#mode];
    const end = performance.now() + workMs;
    const stacks: IndexStackRecord[] = [];
    while (stacks.length < MAX_IN_BATCH && (stacks.length === 0 || performance.now() < end)) {
      const item = this.#nextItem();
      if (item === undefined) break;
      if (item) stacks.push(item);
    }
    const isDone = !this.#walk && !this.#changed.size;
    // Remove these last, so that items that were only moved aren't lost.
    const removed = isDone ? this.#removed.splice(0) : [];
    if (stacks.length || removed.length) port.post({ type: "batch", stacks, removed });
    if (this.#isBuildDue) port.post({ type: "build" });
    this.#isBuildDue = false;
    if (!isDone) {
      // Wait until the index has taken these, because messages that pile up would fill the memory.
      if (stacks.length) this.#cancelStep = () => {};
      else this.#stepAfter(0);
    } else if (this.#isCheckpointDue) {
      this.#isCheckpointDue = false;
      port.post({ type: "checkpoint", checkpoint: this.#checkpoint });
    }
  }

  /** The next item to send: null for a deleted one, undefined at the end */
  #nextItem(): IndexStackRecord | null | undefined {
    if (this.#walk) {
      const { done, value } = this.#walk.next();
      if (!done) return value;
      this.#walk = undefined;
      this.#isBuildDue = true;
      return undefined;
    }
    const [id] = this.#changed;
    if (id === undefined) return undefined;
    this.#changed.delete(id);
    const found = locateStackItem(this.#account!.tree(), id);
    const item = found && toIndexStackRecord(found.item);
    if (!item) this.#removed.push(id);
    return item ?? null;
  }

  #followInput(signal: AbortSignal): void {
    const onInput = () => {
      if (document.hidden) return;
      this.#setMode("interactive");
      this.#endInputPause?.();
      this.#endInputPause = runAfter(INPUT_PAUSE, () => {
        if (!signal.aborted) this.#setMode(this.#isImporting ? "import" : "foreground");
      });
    };
    for (const type of INPUT_EVENTS) document.addEventListener(type, onInput, { capture: true, passive: true, signal });
    document.addEventListener("visibilitychange", () => this.#setMode(this.#usualMode()), { signal });
    this.#setMode(this.#usualMode());
  }

  #usualMode(): PriorityMode {
    if (document.hidden) return "background";
    return this.#isImporting ? "import" : "normal";
  }

  #setMode(mode: PriorityMode): void {
    if (mode === this.#mode) return;
    this.#mode = mode;
    this.#sendPriority();
  }

  #sendPriority(): void {
    this.#port?.post({ type: "set-priority", priority: this.#mode, isAwaited: this.#isAwaited() });
  }

  #isWanted(): boolean {
    return this.#isKept || this.#questions.size > 0 || this.#listeners.size > 0;
  }

  /** Whether somebody is waiting for an answer or about to ask. Only an index with a copy runs without that. */
  #isAwaited(): boolean {
    return this.#questions.size > 0 || (!this.#status.ready && (this.#listeners.size > 0 || !this.#isKept));
  }
}

function* itemsOf(tree: StackMap): Generator<IndexStackRecord, undefined> {
  for (const parentId in tree) {
    for (const entry of Object.values(tree[parentId] ?? {})) {
      const item = toIndexStackRecord(entry[0]);
      if (item) yield item;
    }
  }
}

function logMissingKey(error: unknown): null {
  console.error("The key for the stored folder index could not be read.", error);
  return null;
}
