/** Keeps a gesture with a wheel or touchpad in one direction until it clearly changes. */

/** A pause of this many milliseconds ends a gesture. */
export const WHEEL_PAUSE = 180;
/** A gesture is horizontal if it starts with a movement that is this many times larger sideways than vertically. */
const SIDEWAYS = 1.5;
/** A movement counts against the current direction if it is this many times larger across than along it. */
const ACROSS = 2;
/**
 * How many pixels against the direction are needed to change it, and how quickly they are forgotten, in milliseconds
 */
const BREAKOUT = 12;
const BREAKOUT_DECAY = 80;

export type WheelDirection = "x" | "y";

export class WheelAxis {
  private gesture: { axis: WheelDirection; time: number; breakout: number; direction: number } | null = null;

  /** Returns the direction of the gesture that a movement belongs to. */
  of(x: number, y: number, now: number): WheelDirection {
    const known = this.gesture;
    if (!known || now - known.time > WHEEL_PAUSE) {
      const axis = Math.abs(x) > SIDEWAYS * Math.abs(y) ? "x" : "y";
      this.gesture = { axis, time: now, breakout: 0, direction: 0 };
      return axis;
    }
    const [along, across] = known.axis === "x" ? [x, y] : [y, x];
    const excess = Math.abs(across) - ACROSS * Math.abs(along);
    if (excess > 0) {
      const direction = Math.sign(across);
      const kept = direction === known.direction ? known.breakout : 0;
      known.direction = direction;
      known.breakout = kept * Math.exp(-(now - known.time) / BREAKOUT_DECAY) + excess;
    } else known.breakout = 0;
    if (known.breakout >= BREAKOUT) {
      known.axis = known.axis === "x" ? "y" : "x";
      known.breakout = 0;
    }
    known.time = now;
    return known.axis;
  }

  /** Makes the next movement start a new gesture. */
  reset(): void {
    this.gesture = null;
  }
}
