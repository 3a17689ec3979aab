/**
 * Moves the lists by touch, mouse, wheel and arrow keys, because the preview handles all events of the window itself.
 * If the row snaps to panels, the panel strip brings it to rest; otherwise this class animates the end of a flick.
 */
import { isMotionTurnedOff } from "../../core/preferences/index.ts";
import type { PanelStrip } from "../../lists/index.ts";
import { hasMoved, type PressStart, pointIn } from "./gesture.ts";

type ScrollPort = PanelStrip["scrollPort"];
type Axis = "x" | "y";

/**
 * How far an arrow key moves the lists, in pixels. Used as a speed, it is just enough to reach the next panel in a row
 * that snaps.
 */
const KEY_STEP = 80;
/** The number of pixels per line, for wheels that scroll by lines */
const WHEEL_LINE = 16;
/** After this time without wheel events, scrolling has ended, in milliseconds. */
const WHEEL_PAUSE = 140;
/** The period over which the speed of a finger is measured, in milliseconds */
const VELOCITY_MEMORY = 40;
/** How quickly a flick slows down, per second */
const FRICTION = 6;
/** A speed that is no longer visible, in pixels per second */
const SLOWEST = 10;

const POSITIONS = { x: "scrollLeft", y: "scrollTop" } as const;

interface PreviewPan extends PressStart {
  lastX: number;
  lastY: number;
  axis: Axis | null;
  readonly viewport: ScrollPort | undefined;
  /** When the speed was last measured */
  time: number;
  /** The speed of the lists, in pixels per second */
  velocity: number;
  /** Whether the panel strip brings the row to rest */
  snapping: boolean;
  /** Whether a second finger has touched the screen */
  cancelled: boolean;
}

/** The new speed after a movement by `distance` pixels in `passed` milliseconds */
function nextVelocity(velocity: number, distance: number, passed: number): number {
  const latest = (distance * 1000) / passed;
  const before = latest * velocity < 0 ? 0 : velocity;
  return before + (latest - before) * (1 - Math.exp(-passed / VELOCITY_MEMORY));
}

export class ListPan {
  #pan: PreviewPan | undefined;
  #wheelPort: ScrollPort | undefined;
  #wheelTimer: ReturnType<typeof setTimeout> | undefined;
  #frame: number | undefined;

  get isRunning(): boolean {
    return this.#pan !== undefined;
  }

  /** Starts a pan with a finger or pointer. */
  start(press: PressStart): void {
    this.#stopGlide();
    this.#endWheel();
    const viewport = port();
    const { x: lastX, y: lastY } = press;
    const rest = { axis: null, time: performance.now(), velocity: 0, snapping: false, cancelled: false };
    this.#pan = { ...press, lastX, lastY, viewport, ...rest };
    viewport?.interrupt();
  }

  /** The rest of the pan counts neither as a flick nor as a tap. */
  cancel(): void {
    if (this.#pan) this.#pan.cancelled = true;
  }

  move(event: Event): void {
    const pan = this.#pan;
    const point = pan && pointIn(event, pan);
    if (!point) return;
    const { clientX, clientY } = point;
    if (!pan.axis && hasMoved(pan, point)) {
      pan.axis = Math.abs(clientX - pan.x) > Math.abs(clientY - pan.y) ? "x" : "y";
      pan.snapping = pan.axis === "x" && !!pan.viewport?.beginPan();
    }
    if (pan.axis && pan.viewport) {
      const position = POSITIONS[pan.axis];
      const before = pan.viewport[position];
      pan.viewport[position] = before - (pan.axis === "x" ? clientX - pan.lastX : clientY - pan.lastY);
      const now = performance.now();
      if (now > pan.time) {
        pan.velocity = nextVelocity(pan.velocity, pan.viewport[position] - before, now - pan.time);
        pan.time = now;
      }
    }
    Object.assign(pan, { lastX: clientX, lastY: clientY });
  }

  /**
   * Releases the lists if the event comes from the pointer that holds them. Returns whether it was a tap, undefined for
   * other pointers.
   */
  end(event: Event): boolean | undefined {
    const pan = this.#pan;
    if (!pan || !pointIn(event, pan)) return undefined;
    const isCancelled = pan.cancelled || event.type.endsWith("cancel");
    // If the finger has rested before it is lifted, the flick is weaker. Releasing the mouse stops the lists.
    const rest = Math.exp(-(performance.now() - pan.time) / VELOCITY_MEMORY);
    this.#release(pan, isCancelled || pan.family !== "touch" ? 0 : pan.velocity * rest);
    return !pan.axis && !isCancelled;
  }

  turnWheel({ deltaMode, deltaX, deltaY, shiftKey }: WheelEvent): void {
    this.#stopGlide();
    const viewport = port();
    if (this.#pan || !viewport) return;
    const unit = (page: number) => [1, WHEEL_LINE, page][deltaMode] ?? 1;
    const across = (deltaX || (shiftKey ? deltaY : 0)) * unit(viewport.clientWidth);
    const down = shiftKey ? 0 : deltaY * unit(viewport.clientHeight);
    if (Math.abs(across) <= Math.abs(down)) {
      this.#endWheel();
      viewport.scrollTop += down;
      return;
    }
    if (!this.#wheelPort) {
      this.#wheelPort = viewport;
      viewport.beginPan();
    }
    viewport.scrollLeft += across;
    clearTimeout(this.#wheelTimer);
    this.#wheelTimer = setTimeout(() => this.#endWheel(), WHEEL_PAUSE);
  }

  /** Handles an arrow key. All keys stop a running movement. */
  pressKey(key: string): void {
    this.#stopGlide();
    const viewport = port();
    const step = key === "ArrowLeft" || key === "ArrowUp" ? -KEY_STEP : KEY_STEP;
    if (!viewport || this.#pan || !key.startsWith("Arrow")) return;
    this.#endWheel();
    if (key === "ArrowUp" || key === "ArrowDown") {
      viewport.scrollTop += step;
      return;
    }
    viewport.beginPan();
    viewport.scrollLeft += step;
    // Without this speed, a row that snaps would return to its old position.
    viewport.endPan(step);
  }

  /** Stops the lists wherever they are. */
  stop(): void {
    this.#stopGlide();
    if (this.#pan) this.#release(this.#pan, 0);
    this.#endWheel();
    const viewport = port();
    viewport?.interrupt();
    settle(viewport);
  }

  #release({ axis, snapping, viewport }: PreviewPan, velocity: number): void {
    this.#pan = undefined;
    if (axis === "x") viewport?.endPan(velocity);
    else settle(viewport);
    if (axis && viewport && !snapping) this.#glide(viewport, axis, velocity);
  }

  #glide(viewport: ScrollPort, axis: Axis, velocity: number): void {
    if (Math.abs(velocity) < SLOWEST || isMotionTurnedOff()) return;
    const position = POSITIONS[axis];
    const from = viewport[position];
    const start = performance.now();
    const advance = () => {
      const left = Math.exp((-FRICTION * (performance.now() - start)) / 1000);
      const aim = from + (velocity / FRICTION) * (1 - left);
      viewport[position] = aim;
      // The lists have reached their end, or are too slow to be seen moving.
      const isGliding = Math.abs(viewport[position] - aim) <= 1 && Math.abs(velocity * left) >= SLOWEST;
      this.#frame = isGliding ? requestAnimationFrame(advance) : undefined;
    };
    this.#frame = requestAnimationFrame(advance);
  }

  #stopGlide(): void {
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
    this.#frame = undefined;
  }

  #endWheel(): void {
    clearTimeout(this.#wheelTimer);
    this.#wheelPort?.endPan();
    this.#wheelPort = undefined;
  }
}

/** Moves a row that snaps to the nearest panel, because it may have been stopped between two. */
function settle(viewport: ScrollPort | undefined): void {
  viewport?.beginPan();
  viewport?.endPan();
}

function port(): ScrollPort | undefined {
  return document.querySelector<PanelStrip>("#menuStack")?.scrollPort;
}
