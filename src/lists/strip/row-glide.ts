/**
 * Lets the row of panels glide to its new place when panels come or go. The row stands in the middle, or at its end, so each
 * opened folder moves all others, also the one that somebody has just clicked.
 */
import { STRIP_TIMES } from "./panel-entry.ts";
import type { PanelStripFrame } from "./panel-strip-motion.ts";

/** The model's own way to the row's end, `easeOutCubic`: where both move the row, they make one movement. */
const EASING = "cubic-bezier(0.3333, 1, 0.6667, 1)";

export class RowGlide {
  private readonly track: HTMLElement;
  private animation: Animation | undefined;
  /** How far from its place the running animation has begun. */
  private distance = 0;
  /** By how much panels have moved since the last picture, and when. */
  private shift = 0;
  private time = 0;
  /**
   * Calls back just ahead of the next picture. Until then the row lies where it belongs, so that a focus that is set right
   * after a folder was opened scrolls by what is true.
   */
  private readonly beforePicture = new ResizeObserver(() => {
    this.beforePicture.disconnect();
    this.start();
  });

  constructor(track: HTMLElement) {
    this.track = track;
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
    this.animation?.cancel();
    this.shift = 0;
    this.distance = 0;
  }

  private start(): void {
    const progress = this.animation?.effect?.getComputedTiming().progress ?? 1;
    this.distance = this.distance * (1 - progress) + this.shift;
    this.shift = 0;
    this.animation?.cancel();
    if (Math.abs(this.distance) < 1) return;
    this.animation = this.track.animate(
      { translate: [`${this.distance}px`, "0px"] },
      // The next picture's time may lie before the change.
      { duration: STRIP_TIMES.reveal, easing: EASING, fill: "backwards" },
    );
    this.animation.startTime = this.time;
  }
}
