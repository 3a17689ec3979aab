/**
 * A spring that turns a pinch into the zoom scale of the panel strip. Notch 0 is full size, and each further notch is
 * smaller.
 */
import { dampToward } from "./damp-toward.ts";
import { clamp } from "./easing.ts";

/** The scale at each notch */
const ZOOM_LEVELS: readonly number[] = Object.freeze([1, 0.5, 0.25]);

const RATE = 18;
/** In notches per second */
const MAX_SPEED = 2.5;
/**
 * In seconds. The speed limit applies to every step, so with longer steps the result would depend on the frame rate.
 */
const MAX_STEP = 1 / 240;
/** How far the zoom can be stretched beyond the last notch, in notches */
const STRETCH = 0.12;
/** How far the momentum after a release carries the zoom at most, in notches */
const MAX_GLIDE = 0.08;

export class ZoomNotchSpring {
  /** By what share the distance between the fingers has to change for one notch */
  readonly pinchDistancePerNotch: number;
  /** In notches */
  position = 0;
  target = 0;
  /** In notches per second */
  velocity = 0;
  /** When the spring was last updated, in milliseconds */
  time = 0;
  /** Whether a pinch holds the spring */
  dragging = false;
  private startDistance = 0;
  private startNotch = 0;
  private releaseFloor = 0;
  private releaseCeiling = 0;

  constructor({ pinchDistancePerNotch = 0.45 } = {}) {
    if (!(pinchDistancePerNotch > 0 && pinchDistancePerNotch < 1)) {
      throw new RangeError("pinchDistancePerNotch must be between 0 and 1");
    }
    this.pinchDistancePerNotch = pinchDistancePerNotch;
  }

  /** The last notch */
  get maximum(): number {
    return ZOOM_LEVELS.length - 1;
  }

  get scale(): number {
    const notch = clamp(Math.floor(this.position), 0, this.maximum - 1);
    const level = ZOOM_LEVELS[notch]!;
    return level + (ZOOM_LEVELS[notch + 1]! - level) * (this.position - notch);
  }

  /** Whether the spring is still moving */
  get active(): boolean {
    return Math.abs(this.position - this.target) > 0.0001 || Math.abs(this.velocity) > 0.001;
  }

  /**
   * Call this when a pinch starts, with the distance between the fingers in pixels. Returns false if the distance is
   * invalid.
   */
  begin(distance: number, now: number): boolean {
    if (!(Number.isFinite(distance) && distance > 0)) return false;
    this.settle(now);
    this.dragging = true;
    this.startDistance = distance;
    this.startNotch = this.position;
    this.releaseFloor = Math.max(0, this.startNotch - 1);
    this.releaseCeiling = Math.min(this.maximum, this.startNotch + 1);
    return true;
  }

  /** Follows the fingers, by at most one notch in either direction. */
  move(distance: number, now: number, reducedMotion = false): void {
    if (!this.dragging || !(Number.isFinite(distance) && distance >= 0)) return;
    this.sample(now, reducedMotion);
    const pinched = (this.startDistance - distance) / (this.startDistance * this.pinchDistancePerNotch);
    const notch = Math.max(0, this.startNotch + clamp(pinched, -1, 1));
    const beyond = notch - this.maximum;
    this.target = beyond > 0 ? this.maximum + STRETCH * (1 - Math.exp(-beyond / STRETCH)) : notch;
    if (reducedMotion) this.sample(now, true);
  }

  /** Call this when the fingers are lifted. The zoom stays where they left it, apart from a little momentum. */
  release(now: number, { cancelled = false, reducedMotion = false } = {}): void {
    if (!this.dragging) return;
    this.sample(now, reducedMotion);
    this.dragging = false;
    if (cancelled) {
      this.target = clamp(this.position, 0, this.maximum);
      this.velocity = 0;
    } else {
      const glide = clamp(this.velocity / RATE, -MAX_GLIDE, MAX_GLIDE);
      this.target = clamp(this.target + glide, this.releaseFloor, this.releaseCeiling);
    }
    if (reducedMotion) this.sample(now, true);
  }

  /** Advances the spring to a time, or directly to its target. Returns the scale. */
  sample(now: number, immediate = false): number {
    let rest = Math.max(0, now - this.time) / 1000;
    this.time = now;
    if (immediate) this.rest(this.target);
    while (rest > 0 && this.active) {
      const step = Math.min(rest, MAX_STEP);
      rest -= step;
      const [position, velocity] = dampToward(this.position, this.velocity, this.target, step, RATE);
      this.position += clamp(position - this.position, -MAX_SPEED * step, MAX_SPEED * step);
      this.velocity = clamp(velocity, -MAX_SPEED, MAX_SPEED);
      const inside = clamp(this.position, 0, this.maximum + STRETCH);
      if (inside !== this.position) {
        this.position = inside;
        this.velocity = 0;
      }
      if (!this.active) this.rest(this.target);
    }
    return this.scale;
  }

  /** Stops at the current position. */
  settle(now: number): void {
    this.sample(now);
    this.target = clamp(this.position, 0, this.maximum);
    this.rest(this.target);
    this.dragging = false;
  }

  /** Returns to full size at once. */
  reset(now: number): void {
    this.target = 0;
    this.rest(0);
    this.dragging = false;
    this.time = now;
  }

  private rest(position: number): void {
    this.position = position;
    this.velocity = 0;
  }
}
