/** Fades the overlay from one opacity to another. A new fade stops the previous one. */
import { isWindowAvailable, state } from "../state.ts";

/** The duration of a fade over the whole range. Shorter ranges take proportionally less time. */
export const OVERLAY_EFFECT_DURATION = 500;
const OVERLAY_EFFECT_MIN_DURATION = 120;
const OVERLAY_EFFECT_FRAME_DELAY = 16;

let mainWindowOpacityTimer: NodeJS.Timeout | undefined;

function within01(value: number): number {
  return Math.min(Math.max(value, 0), 1);
}

/** Returns the duration of a fade between two opacities, in milliseconds. */
export function overlayEffectDurationForOpacity(from: number, to: number): number {
  const share = Math.abs(within01(to) - within01(from));
  return Math.max(OVERLAY_EFFECT_MIN_DURATION, Math.round(OVERLAY_EFFECT_DURATION * share));
}

function eased(progress: number): number {
  return progress < 0.5 ? 2 * progress ** 2 : 1 - (2 - 2 * progress) ** 2 / 2;
}

/** Stops the current fade. Its callback isn't called. */
export function cancelMainWindowOpacityTransition(): void {
  clearInterval(mainWindowOpacityTimer);
  mainWindowOpacityTimer = undefined;
}

/** Fades the overlay and then calls `callback`, unless the fade is stopped. */
export function fadeMainWindowOpacity(from: number, to: number, duration: number, callback?: () => void): void {
  const window = state.mainWindow;
  if (!isWindowAvailable(window)) return;
  cancelMainWindowOpacityTransition();
  const start = within01(from);
  const target = within01(to);
  const startedAt = Date.now();
  window.setOpacity(start);
  mainWindowOpacityTimer = setInterval(() => {
    if (!isWindowAvailable(window)) {
      cancelMainWindowOpacityTransition();
      return;
    }
    const progress = Math.min((Date.now() - startedAt) / duration, 1);
    window.setOpacity(progress < 1 ? start + (target - start) * eased(progress) : target);
    if (progress < 1) return;
    cancelMainWindowOpacityTransition();
    callback?.();
  }, OVERLAY_EFFECT_FRAME_DELAY);
}
