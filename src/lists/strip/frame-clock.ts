/** The clock of the panel strip's model, which doesn't advance within a frame. */
import type { MotionClock } from "./panel-strip-motion.ts";

export interface FrameClock extends MotionClock {
  /** Runs a callback that the browser calls while it prepares a frame. */
  duringFrame(run: () => void): void;
}

/**
 * During a frame, the clock returns the frame's time, like the browser's own animations, and not the time of the
 * callback. This keeps the intervals even.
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
      // A frame's time may be earlier than the last input.
      latest = Math.max(latest, frameTime ?? performance.now());
      return latest;
    },
    duringFrame,
    requestFrame: (callback) => requestAnimationFrame(() => duringFrame(callback)),
    cancelFrame: (id) => cancelAnimationFrame(id),
  };
}
