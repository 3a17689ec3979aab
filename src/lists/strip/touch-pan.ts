/**
 * A single finger on a snapping row: the row follows its horizontal movements and is flung to a panel. The browser
 * handles vertical ones.
 */
import type { PanelStrip } from "./panel-strip.ts";

/** Elements that react to taps */
const CONTROL = 'a, button, label, input, textarea, select, .menuItem, [role="button"], [contenteditable="true"]';
/** Controls that are operated by moving a finger sideways */
const KEEPS_TOUCHES = 'input[type="range"], [role="slider"], [data-keeps-touches]';

/** How many pixels a finger has to move before its direction is decided */
const THRESHOLD = 6;
/** On controls. Fingers slip a little when they tap, and iPhones report even the shortest movements. */
const CONTROL_THRESHOLD = 10;
/** In milliseconds: movements before this don't count for the finger's speed. */
const VELOCITY_MEMORY = 40;

interface Pan {
  /** The touch's identifier */
  id: number;
  x: number;
  y: number;
  /** The row's position at the start, and at the last movement */
  left: number;
  lastLeft: number;
  /** When the finger last moved */
  time: number;
  /** Of the row, in pixels per second */
  velocity: number;
  axis: "x" | "y" | null;
  /** The panel that the row was scrolling to when the touch stopped it */
  destination: string | undefined;
  /** Whether the touch has stopped a zoom after which the row had to snap */
  snapAfterZoom: boolean;
  control: Element | null;
}

export class TouchPan {
  private readonly strip: PanelStrip;
  private pan: Pan | null = null;
  /** Ignores the click at the end of a gesture. */
  suppressClick = false;

  constructor(strip: PanelStrip) {
    this.strip = strip;
  }

  get hasDirection(): boolean {
    return !!this.pan?.axis;
  }

  /** Forgets the finger. The row stays where it is. */
  drop(): void {
    this.pan = null;
  }

  begin(touch: Touch, target: EventTarget | undefined): void {
    const { clock, motion, scrollPort } = this.strip;
    const { destination, snapAfterZoom } = motion;
    this.strip.interrupt();
    this.suppressClick = false;
    const control = target instanceof Element ? (target.closest(KEEPS_TOUCHES) ?? target.closest(CONTROL)) : null;
    const left = scrollPort.scrollLeft;
    this.pan = {
      id: touch.identifier,
      x: touch.clientX,
      y: touch.clientY,
      left,
      lastLeft: left,
      time: clock.now(),
      velocity: 0,
      axis: null,
      destination,
      snapAfterZoom,
      control,
    };
  }

  move(event: TouchEvent): void {
    const { pan } = this;
    if (!pan) return;
    const touch =
      event.touches.length === 1 ? [...event.touches].find(({ identifier }) => identifier === pan.id) : null;
    if (!touch) {
      this.strip.cancelColumnSnap();
      return;
    }
    const x = touch.clientX - pan.x;
    const y = touch.clientY - pan.y;
    if (!pan.axis && !this.decide(pan, x, y)) return;
    // The browser scrolls the panel vertically.
    if (pan.axis === "y") return;
    event.preventDefault();
    event.stopPropagation();
    this.follow(pan, x);
  }

  /** Call this when the finger has left the strip. `isCancelled`: the system has ended the touch. */
  end(event: TouchEvent, isCancelled: boolean): void {
    const { pan } = this;
    this.pan = null;
    if (!pan) return;
    if (pan.axis !== "x") {
      if (pan.axis === "y" && pan.control && event.cancelable) event.preventDefault();
      if (!pan.axis) this.resume(pan);
      return;
    }
    event.preventDefault();
    event.stopPropagation();
    // The longer a finger rests before it is lifted, the less speed it gives the row.
    const rest = Math.exp(-(this.strip.clock.now() - pan.time) / VELOCITY_MEMORY);
    this.strip.motion.endPan(isCancelled ? 0 : pan.velocity * rest);
  }

  /** Lets the row continue to where it was going before the touch. */
  private resume({ destination, snapAfterZoom }: Pan): void {
    const { motion, scrollbars } = this.strip;
    if (scrollbars.isDragging || !(destination || snapAfterZoom)) return;
    if (destination) motion.reveal(destination, { offset: 0 });
    // If that panel has been closed, this centers another one.
    motion.snapToNearest();
  }

  /** Decides on a direction once the finger has moved far enough. */
  private decide(pan: Pan, x: number, y: number): boolean {
    if (pan.control?.matches(KEEPS_TOUCHES)) return false;
    if (Math.max(Math.abs(x), Math.abs(y)) < (pan.control ? CONTROL_THRESHOLD : THRESHOLD)) return false;
    const axis = Math.abs(x) > Math.abs(y) ? "x" : "y";
    if (axis === "x" && !this.strip.motion.beginPan()) {
      this.pan = null;
      return false;
    }
    pan.axis = axis;
    this.suppressClick = true;
    this.strip.dispatchEvent(new Event("panel-strip-touch-start"));
    if (axis === "y") this.resume(pan);
    return true;
  }

  private follow(pan: Pan, x: number): void {
    const { clock, motion, scrollbars } = this.strip;
    motion.panTo(pan.left - x);
    const now = clock.now();
    const passed = now - pan.time;
    if (passed > 0) {
      const velocity = (1000 * (motion.left - pan.lastLeft)) / passed;
      if (velocity * pan.velocity < 0) pan.velocity = 0;
      pan.velocity += (velocity - pan.velocity) * (1 - Math.exp(-passed / VELOCITY_MEMORY));
      pan.time = now;
      pan.lastLeft = motion.left;
    }
    scrollbars.flash();
  }
}
