/**
 * Makes the server read the web pages of imported links, a few at a time: continuously during an import, and afterwards
 * only while the user is idle.
 */
import type { PreparedIcon } from "../../../shared/bookmarks/index.ts";

const MAX_IDS = 50;
/** In milliseconds: the pauses between two passes */
const PAUSE = { import: 500, leastInImport: 250, rest: 2000, afterFailure: 10_000 };
/** These are requested again. */
const UNFINISHED: ReadonlySet<string> = new Set(["waiting", "retrying"] satisfies PreparedIcon["status"][]);

export interface PreparationReply {
  success?: string;
  error?: string;
  results: Pick<PreparedIcon, "stack_id" | "status">[];
  counts?: Record<string, number>;
  /** The pause before the next pass, in milliseconds */
  next_delay?: number;
}

export interface PreparationOptions<Reply extends PreparationReply> {
  request(ids: number[]): Promise<Reply>;
  apply?(reply: Reply): Promise<unknown>;
  activityGate?: { waitForIdle(): Promise<unknown> };
  onProgress?(progress: { pending: number; counts: Record<string, number> }): void;
  onFailure?(error: unknown): void;
  setTimer?(callback: () => void, delay: number): unknown;
  clearTimer?(timer: unknown): void;
}

export class WebsiteDetailsPreparationQueue<Reply extends PreparationReply = PreparationReply> {
  readonly pending = new Set<number>();
  importActive = false;
  timer: unknown = null;
  running = false;
  failureReported = false;
  readonly #options: PreparationOptions<Reply>;

  constructor(options: PreparationOptions<Reply>) {
    if (typeof options.request !== "function")
      throw new Error("The function that requests website details is missing.");
    this.#options = options;
  }

  add(ids: readonly unknown[] = []): void {
    for (const id of ids.map(Number)) if (Number.isInteger(id) && id > 0) this.pending.add(id);
    this.#schedule(0);
  }

  setImportRunning(isRunning: boolean): void {
    this.importActive = isRunning === true;
    if (this.importActive) this.#unschedule();
    this.#schedule(0);
  }

  clear(): void {
    this.pending.clear();
    this.#unschedule();
    this.failureReported = false;
  }

  /** Runs one pass. */
  async run(): Promise<void> {
    if (this.running || !this.pending.size) return;
    this.running = true;
    const { apply, onFailure, onProgress, request } = this.#options;
    let batch: number[] = [];
    let delay: number;
    try {
      await this.#waitForRest();
      batch = [...this.pending].slice(0, MAX_IDS);
      for (const id of batch) this.pending.delete(id);
      const reply = await request(batch);
      if (reply?.success !== "true" || !Array.isArray(reply.results)) {
        throw new Error(reply?.error || "The website details were refused.");
      }
      for (const { stack_id, status } of reply.results) {
        if (UNFINISHED.has(status) && batch.includes(Number(stack_id))) this.pending.add(Number(stack_id));
      }
      await this.#waitForRest();
      await apply?.(reply);
      this.failureReported = false;
      onProgress?.({ pending: this.pending.size, counts: reply.counts ?? {} });
      const wanted = reply.next_delay ?? 0;
      delay = this.importActive ? Math.max(wanted || PAUSE.import, PAUSE.leastInImport) : Math.max(wanted, PAUSE.rest);
    } catch (error) {
      for (const id of batch) this.pending.add(id);
      if (!this.failureReported) {
        this.failureReported = true;
        onFailure?.(error);
      }
      delay = PAUSE.afterFailure;
    }
    this.running = false;
    this.#schedule(delay);
  }

  #waitForRest(): unknown {
    return this.importActive ? undefined : this.#options.activityGate?.waitForIdle();
  }

  #schedule(delay: number): void {
    if (!this.pending.size || this.running || this.timer !== null) return;
    const { setTimer = (callback: () => void, delay: number) => setTimeout(callback, delay) } = this.#options;
    this.timer = setTimer(() => {
      this.timer = null;
      void this.run();
    }, delay);
  }

  #unschedule(): void {
    const { clearTimer = (timer: unknown) => clearTimeout(timer as number) } = this.#options;
    if (this.timer !== null) clearTimer(this.timer);
    this.timer = null;
  }
}
