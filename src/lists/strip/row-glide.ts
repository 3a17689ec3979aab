/**
 * Animates the panels when one is added or removed. They are centered or at the end of the strip, so each opened folder
 * moves all others, including the one that was just clicked.
 */
import { easeOutCubic, progress } from "./easing.ts";
import type { FrameClock } from "./frame-clock.ts";
import { STRIP_TIMES } from "./panel-entry.ts";
import type { PanelStripFrame } from "./panel-strip-motion.ts";
import { setStyle } from "./set-style.ts";

export class RowGlide {
  private readonly track: HTMLElement;
  private readonly clock: FrameClock;
  private frame = 0;
  /** The distance from the final place at the start of the glide, and the time of the start */
  private distance = 0;
  private start = 0;
  /** How far panels have moved since the last drawn frame, and when */
  private shift = 0;
  private time = 0;
  /**
   * Runs just before the next frame. Until then, the panels are in their final places, so that focusing an element
   * right after opening a folder scrolls correctly.
   */
  private readonly beforePicture: ResizeObserver;

  constructor(track: HTMLElement, clock: FrameClock) {
    this.track = track;
    this.clock = clock;
    this.beforePicture = new ResizeObserver(() => {
      this.beforePicture.disconnect();
      clock.duringFrame(() => this.begin());
    });
  }

  /** Call this when panels have moved from their places in one frame to those in the next. */
  follow(before: PanelStripFrame | undefined, after: PanelStripFrame | undefined, time: number): void {
    if (!before || !after) return;
    for (const panel of after.panels) {
      const known = before.panels.find(({ id }) => id === panel.id);
      if (!known) continue;
      this.shift += known.left - before.left - (panel.left - after.left);
      break;
    }
    this.time = time;
    if (this.shift) this.beforePicture.observe(this.track);
  }

  /** Moves the row to its final place immediately. */
  finish(): void {
    this.beforePicture.disconnect();
    this.clock.cancelFrame(this.frame);
    this.shift = 0;
    this.distance = 0;
    setStyle(this.track, "translate", "");
  }

  private begin(): void {
    this.distance = this.rest() + this.shift;
    this.start = this.time;
    this.shift = 0;
    this.clock.cancelFrame(this.frame);
    this.draw();
  }

  private draw(): void {
    const rest = this.rest();
    // Whole pixels keep the text in the rows sharp.
    setStyle(this.track, "translate", Math.abs(rest) < 0.5 ? "" : `${Math.round(rest)}px`);
    if (rest) this.frame = this.clock.requestFrame(() => this.draw());
  }

  /**
   * Returns how far the row still has to move. The easing is the same as for scrolling to the row's end, so that both
   * look like one movement.
   */
  private rest(): number {
    return this.distance * (1 - easeOutCubic(progress(this.clock.now() - this.start, STRIP_TIMES.reveal)));
  }
}
