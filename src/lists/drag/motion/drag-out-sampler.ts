/**
 * Decides when a row is deliberately held outside all lists, so that releasing it removes the item. The pointer has to
 * stay there for a second and move steadily. If it jumps, pauses, or returns from outside the window, the time starts
 * again. If it rests, its last position counts, because an opening folder may move the lists away.
 */

/** In pixels: this close to the window's edge, the pointer may be about to leave the window. */
const EDGE = 4;
/** How far a hand can move at once, in pixels; then in pixels per millisecond, and for at most how many milliseconds */
const REACH = 64;
const REACH_IN_TIME = 2.5;
const MAX_REACH = 100;
/**
 * After this many milliseconds without an event, the pointer has to be within this many pixels of its last position.
 */
const PAUSE = 250;
const PAUSE_DRIFT = 24;
/** Milliseconds between two samples, and how many samples are kept */
const SPACING = 100;
const MAX_SAMPLES = 20;
/**
 * After the time has started again, the pointer has to be there for this long and move this far, in milliseconds and
 * pixels.
 */
const RECOVERY_TIME = 200;
const RECOVERY_WAY = 24;
/** How far the pointer has to be from its last position in a list, in pixels */
export const LEAVING_WAY = 24;
/** How long the pointer has to be outside, in milliseconds, and with how many samples */
const ARMING_TIME = 1000;
const ARMING_SAMPLES = 11;

interface Point {
  x: number;
  y: number;
  time: number;
}

/** Times are in milliseconds, positions in pixels of the window. */
export class DragOutSampler {
  /** The latest valid position */
  last: Point | undefined;
  /** The latest position in a list */
  #inside: Point | undefined;
  readonly #samples: { time: number; outside: boolean }[] = [];
  #outside = false;
  /** Since when the pointer has been outside without a break */
  #since: number | null = null;
  /** Set until the pointer has moved enough after the time has started again: the position where it began */
  #recovery: { point: Point | null } | null = null;

  /** Whether the pointer still has to move before the time counts again */
  get isRecovering(): boolean {
    return this.#recovery !== null;
  }

  /** Call this when the pointer is at a point of the window, which has the given size. */
  trackPointer(x: number, y: number, time: number, width: number, height: number): void {
    // Written so that NaN counts as outside the window.
    if (!(x >= EDGE && y >= EDGE && x < width - EDGE && y < height - EDGE && Number.isFinite(time))) {
      this.disarm();
      this.last = undefined;
      return;
    }
    const point = { x, y, time };
    const previous = this.last;
    this.last = point;
    if (previous) {
      const interval = time - previous.time;
      const way = Math.hypot(x - previous.x, y - previous.y);
      const isJump = way > REACH + REACH_IN_TIME * Math.min(interval, MAX_REACH);
      if (interval < 0 || isJump || (interval > PAUSE && way > PAUSE_DRIFT)) this.disarm();
    }
    if (!this.#recovery) return;
    this.#recovery.point ??= point;
    const { point: start } = this.#recovery;
    if (time - start.time < RECOVERY_TIME || Math.hypot(x - start.x, y - start.y) < RECOVERY_WAY) return;
    this.#recovery = null;
    this.#since = this.#outside ? time : null;
  }

  /** Notes whether the pointer is outside of all lists. Returns whether releasing the row now removes its item. */
  sample(isBeside: boolean, time: number): boolean {
    const { last } = this;
    if (!isBeside) this.#inside = last;
    const from = this.#inside;
    const rests = last && from && Math.hypot(last.x - from.x, last.y - from.y) < LEAVING_WAY;
    const outside = isBeside && !rests;
    const newest = this.#samples.at(-1);
    if (newest && time - newest.time > PAUSE) this.disarm();
    this.#outside = outside;
    if (outside && this.last && !this.#recovery) this.#since ??= time;
    else this.#since = null;
    if (!this.#samples.length || time - this.#samples.at(-1)!.time >= SPACING) {
      this.#samples.push({ time, outside });
      if (this.#samples.length > MAX_SAMPLES) this.#samples.shift();
    }
    return this.armed(time);
  }

  /** Whether releasing the row now removes its item */
  armed(time: number): boolean {
    const since = this.#since;
    if (!this.#outside || this.#recovery || since === null || time - since < ARMING_TIME) return false;
    return this.#samples.filter((each) => each.outside && each.time >= since).length >= ARMING_SAMPLES;
  }

  /** Starts the time again, for example when the pointer leaves the window. */
  disarm(): void {
    this.#since = null;
    this.#recovery = { point: null };
    this.#samples.length = 0;
  }
}
