/**
 * A spring that moves the marker of a dragged row through its list, and makes it lean in the direction of the movement.
 */
import { dampToward } from "../../strip/index.ts";

/** In seconds. Steps of a fixed length make a spring with speed limits behave the same at every frame rate. */
const STEP = 1 / 240;
/** Critically damped: it reaches its target without overshooting. */
const STIFFNESS = 324;
const DAMPING = 36;
/** In pixels per second, and in pixels per second² */
const TOP_SPEED = 900;
const TOP_ACCELERATION = 6000;
/** How far it leans sideways at top speed, in pixels, and how fast it gets there */
const LEAN = 32;
const LEAN_RATE = 20;

export class DragSpring {
  x: number;
  y: number;
  vx = 0;
  vy = 0;

  constructor(x: number, y: number) {
    this.x = x;
    this.y = y;
  }

  /** Moves towards a target for the given time, in seconds. */
  step(targetX: number, targetY: number, time: number): void {
    for (let rest = time; rest > 0; rest -= STEP) {
      const passed = Math.min(rest, STEP);
      const pull = bound(STIFFNESS * (targetY - this.y) - DAMPING * this.vy, TOP_ACCELERATION);
      const speed = bound(this.vy + pull * passed, TOP_SPEED);
      this.y += ((this.vy + speed) * passed) / 2;
      this.vy = speed;
      const lean = (LEAN * speed) / TOP_SPEED;
      [this.x, this.vx] = dampToward(this.x, this.vx, targetX + lean, passed, LEAN_RATE);
    }
    if (Math.abs(targetY - this.y) < 1 / 32 && Math.abs(this.vy) < 0.5) {
      this.y = targetY;
      this.vy = 0;
    }
  }
}

function bound(value: number, limit: number): number {
  return Math.max(-limit, Math.min(value, limit));
}
