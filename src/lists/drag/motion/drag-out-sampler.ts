/**
 * Decides when a row is held outside of all lists on purpose, so that letting go removes its item: the pointer has to stay
 * there for a second, and steadily. One that jumps, pauses, or comes back from outside the window starts anew, and one that
 * rests stays where it was: a folder that opens may move the lists away below it.
 */

/** Pixels. So near to its edge, the pointer may be about to leave the window. */
const EDGE = 4;
/** How far a hand moves at once, in pixels, and in pixels a millisecond of at most so many. */
const REACH = 64;
const REACH_IN_TIME = 2.5;
const LONGEST_REACH = 100;
/** Milliseconds without a word from the pointer, after which it should be where it was, give or take so many pixels. */
const PAUSE = 250;
const PAUSE_DRIFT = 24;
/** One sample in so many milliseconds is kept, and so many of them. */
const SPACING = 100;
const MOST_SAMPLES = 20;
/** After a start anew the hand shows that it is there: so many milliseconds, and pixels. */
const RECOVERY_TIME = 200;
const RECOVERY_WAY = 24;
/** How far the hand leaves the place in a list where it was last, in pixels. */
const LEAVING_WAY = 24;
/** Milliseconds outside, and samples of them. */
const ARMING_TIME = 1000;
const ARMING_SAMPLES = 11;

interface Point {
  x: number;
  y: number;
  time: number;
}

/** Times are in milliseconds, places in pixels of the window. */
export class DragOutSampler {
  /** The latest position that counts. */
  last: Point | undefined;
  /** The latest position in a list. */
  #inside: Point | undefined;
  readonly #samples: { time: number; outside: boolean }[] = [];
  #outside = false;
  /** Since when the pointer has been outside without a break. */
  #since: number | null = null;
  /** While the hand has yet to show that it is there: where it began to. */
  #recovery: { point: Point | null } | null = null;

  /** The hand has yet to show that it is there. */
  get isRecovering(): boolean {
    return this.#recovery !== null;
  }

  /** The pointer is at a place of the window, which is so large. */
  trackPointer(x: number, y: number, time: number, width: number, height: number): void {
    // Not a number is inside of nothing.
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
      const isJump = way > REACH + REACH_IN_TIME * Math.min(interval, LONGEST_REACH);
      if (interval < 0 || isJump || (interval > PAUSE && way > PAUSE_DRIFT)) this.disarm();
    }
    if (!this.#recovery) return;
    this.#recovery.point ??= point;
    const { point: start } = this.#recovery;
    if (time - start.time < RECOVERY_TIME || Math.hypot(x - start.x, y - start.y) < RECOVERY_WAY) return;
    this.#recovery = null;
    this.#since = this.#outside ? time : null;
  }

  /** Notes whether the pointer is beside all lists. Answers whether letting go removes the item. */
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
      if (this.#samples.length > MOST_SAMPLES) this.#samples.shift();
    }
    return this.armed(time);
  }

  /** Whether letting go removes the item. */
  armed(time: number): boolean {
    const since = this.#since;
    if (!this.#outside || this.#recovery || since === null || time - since < ARMING_TIME) return false;
    return this.#samples.filter((each) => each.outside && each.time >= since).length >= ARMING_SAMPLES;
  }

  /** Starts anew, such as when the pointer leaves the window. */
  disarm(): void {
    this.#since = null;
    this.#recovery = { point: null };
    this.#samples.length = 0;
  }
}
