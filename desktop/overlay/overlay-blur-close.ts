/**
 * When the overlay hides by itself because it lost the focus: not in the first moments after it came, and not while a
 * dialog has the focus.
 */
import type { BrowserWindow } from "electron";
import { mediaWindows } from "../media/index.ts";
import { isWindowAvailable, state } from "../state.ts";

const OVERLAY_BLUR_CLOSE_DELAY = 300;

let mainWindowBlurCloseTimer: NodeJS.Timeout | undefined;
let mainWindowBlurCloseArmed = false;

/** From a moment after this call on, the overlay hides when it loses the focus. */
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

/** The overlay, while losing the focus hides it. */
export function getArmedOverlay(): BrowserWindow | undefined {
  const { mainWindow } = state;
  if (!mainWindowBlurCloseArmed || !isWindowAvailable(mainWindow)) return undefined;
  return mediaWindows.isCompact(mainWindow) ? undefined : mainWindow;
}

/** Keeps the overlay on screen while something of the system has the focus, until the answered function is called. */
export function holdOverlay(): () => void {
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

/** Shows a native dialog and waits for its answer; the overlay stays where it is meanwhile. */
export async function withDialog<Answer>(show: () => Promise<Answer>): Promise<Answer> {
  const release = holdOverlay();
  try {
    return await show();
  } finally {
    release();
  }
}
