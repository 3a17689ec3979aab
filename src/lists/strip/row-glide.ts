/**
 * Lets the row of panels glide to its new place when panels come or go. The row stands in the middle, or at its end, so each
 * opened folder moves all others, also the one that somebody has just clicked.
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
  /** How far from its place the glide has begun, and when. */
  private distance = 0;
  private start = 0;
  /** By how much panels have moved since the last picture, and when. */
  private shift = 0;
  private time = 0;
  /**
   * Calls back just ahead of the next picture. Until then the row lies where it belongs, so that a focus that is set right
   * after a folder was opened scrolls by what is true.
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

  /** At some time, panels have moved from where one frame showed them to where the next one does. */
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

  /** Puts the row where it belongs. */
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
    // Whole pixels keep the rows sharp.
    setStyle(this.track, "translate", Math.abs(rest) < 0.5 ? "" : `${Math.round(rest)}px`);
    if (rest) this.frame = this.clock.requestFrame(() => this.draw());
  }

  /** How far the row still has to go: the way that the model goes to the row's end, so that both make one movement. */
  private rest(): number {
    return this.distance * (1 - easeOutCubic(progress(this.clock.now() - this.start, STRIP_TIMES.reveal)));
  }
}
