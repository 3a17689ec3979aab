/**
 * Hides the overlay when it loses the focus, except immediately after it was shown and while a dialog has the focus.
 */
import type { BrowserWindow } from "electron";
import { mediaWindows } from "../media/index.ts";
import { isWindowAvailable, state } from "../state.ts";

const OVERLAY_BLUR_CLOSE_DELAY = 300;

let mainWindowBlurCloseTimer: NodeJS.Timeout | undefined;
let mainWindowBlurCloseArmed = false;

/** Shortly after this call, the overlay starts to hide when it loses the focus. */
export function armMainWindowBlurClose(): void {
  disarmMainWindowBlurClose();
  mainWindowBlurCloseTimer = setTimeout(() => {
    mainWindowBlurCloseArmed = state.openDialogs === 0;
  }, OVERLAY_BLUR_CLOSE_DELAY);
}

export function disarmMainWindowBlurClose(): void {
  clearTimeout(mainWindowBlurCloseTimer);
  mainWindowBlurCloseArmed = false;
}

/** The overlay, if losing the focus would hide it now */
export function getArmedOverlay(): BrowserWindow | undefined {
  const { mainWindow } = state;
  if (!mainWindowBlurCloseArmed || !isWindowAvailable(mainWindow)) return undefined;
  return mediaWindows.isCompact(mainWindow) ? undefined : mainWindow;
}

/** Keeps the overlay open while something of the system has the focus. Call the returned function to end this. */
export function keepOverlayOpen(): () => void {
  let isHeld = true;
  state.openDialogs++;
  disarmMainWindowBlurClose();
  return () => {
    if (!isHeld) return;
    isHeld = false;
    state.openDialogs--;
    if (isWindowAvailable(state.mainWindow) && state.mainWindow.isVisible()) armMainWindowBlurClose();
  };
}

/** Shows a native dialog and keeps the overlay open until it is closed. */
export async function withDialog<Answer>(show: () => Promise<Answer>): Promise<Answer> {
  const release = keepOverlayOpen();
  try {
    return await show();
  } finally {
    release();
  }
}
