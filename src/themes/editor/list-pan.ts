/**
 * Moves the lists from outside, while the preview takes every event of the window for itself: by finger, mouse, wheel and arrow
 * keys. Where the row snaps to panels, the panel strip itself brings it to rest; everywhere else a finger's throw glides out here.
 */
import { isMotionTurnedOff } from "../../core/preferences/index.ts";
import type { PanelStrip } from "../../lists/index.ts";
import { hasMoved, type PressStart, pointIn } from "./gesture.ts";

type ScrollPort = PanelStrip["scrollPort"];
type Axis = "x" | "y";

/** How far an arrow key moves the lists, in pixels. As a speed it is just enough to reach the next panel of a row that snaps. */
const KEY_STEP = 80;
/** The pixels of a line by which some wheels turn. */
const WHEEL_LINE = 16;
/** So long after the last turn a wheel has let go, in milliseconds. */
const WHEEL_PAUSE = 140;
/** In milliseconds: how far back the speed of a finger counts. */
const VELOCITY_MEMORY = 40;
/** How quickly a throw loses its speed, a second. */
const FRICTION = 6;
/** Slower than this, in pixels a second, nobody sees the lists move. */
const SLOWEST = 10;

const POSITIONS = { x: "scrollLeft", y: "scrollTop" } as const;

interface PreviewPan extends PressStart {
  lastX: number;
  lastY: number;
  axis: Axis | null;
  readonly viewport: ScrollPort | undefined;
  /** When the speed was measured last. */
  time: number;
  /** Of the lists, in pixels a second. */
  velocity: number;
  /** The panel strip brings the row to rest. */
  snapping: boolean;
  /** A second finger came. */
  cancelled: boolean;
}

/** The speed after one more step of so many pixels and milliseconds. */
export function nextVelocity(velocity: number, distance: number, passed: number): number {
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

  /** A finger or a pointer takes the lists. */
  start(press: PressStart): void {
    this.#stopGlide();
    this.#endWheel();
    const viewport = port();
    const { x: lastX, y: lastY } = press;
    const rest = { axis: null, time: performance.now(), velocity: 0, snapping: false, cancelled: false };
    this.#pan = { ...press, lastX, lastY, viewport, ...rest };
    viewport?.interrupt();
  }

  /** What follows of the pan is no throw and no tap. */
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

  /** The lists are let go, if the event is about who holds them. Answers whether that was a tap; undefined for others. */
  end(event: Event): boolean | undefined {
    const pan = this.#pan;
    if (!pan || !pointIn(event, pan)) return undefined;
    const isCancelled = pan.cancelled || event.type.endsWith("cancel");
    // A finger that rested before it left throws less; a mouse puts the lists down.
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

  /** Follows an arrow key. Every key stops lists that move by themselves. */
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
    // Without a push, a row that snaps would go back to where it was.
    viewport.endPan(step);
  }

  /** Lets go of the lists, wherever they are. */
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
      // At their end the lists don't follow any more.
      const goesOn = Math.abs(viewport[position] - aim) <= 1 && Math.abs(velocity * left) >= SLOWEST;
      this.#frame = goesOn ? requestAnimationFrame(advance) : undefined;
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

/** Brings a row that snaps to the nearest panel: whoever stopped it on its way may have left it between two. */
function settle(viewport: ScrollPort | undefined): void {
  viewport?.beginPan();
  viewport?.endPan();
}

function port(): ScrollPort | undefined {
  return document.querySelector<PanelStrip>("#menuStack")?.scrollPort;
}
