/**
 * Tells when people leave the lists alone. Whoever feeds it says what they do; work that would get in their way waits here
 * until they have been quiet for a while.
 */

/** The kind of activity that comes in floods and is counted only now and then. */
export const POINTER_MOVEMENT = "pointer-movement";

/** The timer rings no sooner than this, in milliseconds: while lists move, it only looks again and again. */
const LEAST_WAIT = 150;

export interface ActivityTrackerOptions {
  /** In milliseconds, from whenever. */
  now(): number;
  setTimer(callback: () => void, delay: number): unknown;
  clearTimer(timer: unknown): void;
  /** How long people have to be quiet, in milliseconds. */
  idleGraceMs: number;
  /** Pointer movements closer together than this count as one, in milliseconds. */
  pointerThrottleMs: number;
  /** While lists move, nobody counts as idle. */
  isMenuMoving(): boolean;
  /** Called with the kind of every activity that counts. */
  onActivity(kind: string): void;
  /** Called whenever people have become idle. */
  onIdle(): void;
}

export class ActivityTracker {
  lastActivityAt = Number.NEGATIVE_INFINITY;
  lastPointerSignalAt = Number.NEGATIVE_INFINITY;
  /** Rings when people may be idle; null when nobody asks. */
  timer: unknown = null;
  /** Whoever gets a tracker that was made elsewhere may put other callbacks here. */
  onActivity: ActivityTrackerOptions["onActivity"];
  onIdle: ActivityTrackerOptions["onIdle"];
  readonly #options: ActivityTrackerOptions;
  readonly #waiters: (() => void)[] = [];

  constructor(options: Partial<ActivityTrackerOptions> = {}) {
    this.#options = {
      now: () => performance.now(),
      setTimer: (callback, delay) => setTimeout(callback, delay),
      clearTimer: (timer) => clearTimeout(timer as number),
      idleGraceMs: 1200,
      pointerThrottleMs: 150,
      isMenuMoving: () => false,
      onActivity() {},
      onIdle() {},
      ...options,
    };
    this.onActivity = this.#options.onActivity;
    this.onIdle = this.#options.onIdle;
  }

  /** Notes that somebody does something. Answers false for a movement of the pointer that follows closely on another. */
  recordActivity(kind = "activity"): boolean {
    const { clearTimer, now, pointerThrottleMs } = this.#options;
    const time = now();
    if (kind === POINTER_MOVEMENT) {
      if (time - this.lastPointerSignalAt < pointerThrottleMs) return false;
      this.lastPointerSignalAt = time;
    }
    this.lastActivityAt = time;
    clearTimer(this.timer);
    this.timer = null;
    this.onActivity(kind);
    this.#arm();
    return true;
  }

  /** Whether people have been quiet for long enough. */
  isIdle(): boolean {
    const { idleGraceMs, isMenuMoving, now } = this.#options;
    return now() - this.lastActivityAt >= idleGraceMs && !isMenuMoving();
  }

  /** Resolves when people are idle. */
  waitForIdle(): Promise<void> {
    if (this.isIdle()) return Promise.resolve();
    this.#arm();
    return new Promise((resolve) => this.#waiters.push(resolve));
  }

  #arm(): void {
    if (this.timer !== null) return;
    const { idleGraceMs, now, setTimer } = this.#options;
    const rest = this.lastActivityAt + idleGraceMs - now();
    this.timer = setTimer(() => this.#look(), Math.max(LEAST_WAIT, rest));
  }

  #look(): void {
    this.timer = null;
    if (!this.isIdle()) {
      this.#arm();
      return;
    }
    for (const resolve of this.#waiters.splice(0)) resolve();
    this.onIdle();
  }
}
