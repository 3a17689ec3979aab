/**
 * Detects when the user isn't using the lists, so that work that would disturb them can wait for a pause. Activity has
 * to be reported to the tracker.
 */

/** The kind of activity that is so frequent that only some of its events are counted */
export const POINTER_MOVEMENT = "pointer-movement";

/**
 * In milliseconds. While lists are moving, the timer only checks again and again, and should do so no more often than
 * this.
 */
const MIN_WAIT = 150;

export interface ActivityTrackerOptions {
  /** Milliseconds from any starting point */
  now(): number;
  setTimer(callback: () => void, delay: number): unknown;
  clearTimer(timer: unknown): void;
  /** How long the user has to be inactive, in milliseconds */
  idleGraceMs: number;
  /** Pointer movements that are closer together than this count as one, in milliseconds. */
  pointerThrottleMs: number;
  /** While lists are moving, the user doesn't count as inactive. */
  isMenuMoving(): boolean;
  /** Called for every counted activity, with its kind */
  onActivity(kind: string): void;
  /** Called whenever the user has become inactive */
  onIdle(): void;
}

export class ActivityTracker {
  lastActivityAt = Number.NEGATIVE_INFINITY;
  lastPointerSignalAt = Number.NEGATIVE_INFINITY;
  /** Fires when the user may be inactive; null if nobody is waiting for that */
  timer: unknown = null;
  /** Can be replaced when the tracker was created elsewhere. */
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

  /** Reports an activity. Returns false for a pointer movement shortly after another one. */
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

  /** Whether the user has been inactive for long enough */
  isIdle(): boolean {
    const { idleGraceMs, isMenuMoving, now } = this.#options;
    return now() - this.lastActivityAt >= idleGraceMs && !isMenuMoving();
  }

  /** Resolves when the user is inactive. */
  waitForIdle(): Promise<void> {
    if (this.isIdle()) return Promise.resolve();
    this.#arm();
    return new Promise((resolve) => this.#waiters.push(resolve));
  }

  #arm(): void {
    if (this.timer !== null) return;
    const { idleGraceMs, now, setTimer } = this.#options;
    const rest = this.lastActivityAt + idleGraceMs - now();
    this.timer = setTimer(() => this.#look(), Math.max(MIN_WAIT, rest));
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
