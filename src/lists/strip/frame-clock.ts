/** The clock of the panel strip's model: the page's own, which stands still while a frame is made. */
import type { MotionClock } from "./panel-strip-motion.ts";

export interface FrameClock extends MotionClock {
  /** Runs something that the browser calls while it makes a frame. */
  duringFrame(run: () => void): void;
}

/**
 * While a frame is made, the clock tells the frame's time, as the browser's own animations do, and not how late the
 * callback was: what is drawn at even intervals then belongs to even intervals too.
 */
export function createFrameClock(): FrameClock {
  let latest = 0;
  let frameTime: number | undefined;
  const duringFrame = (run: () => void) => {
    frameTime = Number(document.timeline.currentTime ?? performance.now());
    try {
      run();
    } finally {
      frameTime = undefined;
    }
  };
  return {
    now() {
      // A frame's time lies before the input that was handled just ahead of it.
      latest = Math.max(latest, frameTime ?? performance.now());
      return latest;
    },
    duringFrame,
    requestFrame: (callback) => requestAnimationFrame(() => duringFrame(callback)),
    cancelFrame: (id) => cancelAnimationFrame(id),
  };
}
