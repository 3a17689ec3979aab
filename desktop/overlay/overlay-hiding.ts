/** Hides the overlay: the window fades while its page runs an effect. The page's state doesn't change. */
import type { BrowserWindow } from "electron";
import { hideWindow } from "../core/index.ts";
import { mediaTray, mediaWindows } from "../media/index.ts";
import { sendToPage } from "../pages/index.ts";
import { isWindowAvailable, state } from "../state.ts";
import { suppressWindowedFocusDuringOverlayHide } from "../windows/index.ts";
import { disarmMainWindowBlurClose } from "./overlay-blur-close.ts";
import {
  cancelMainWindowOpacityTransition,
  fadeMainWindowOpacity,
  OVERLAY_EFFECT_DURATION,
  overlayEffectDurationForOpacity,
} from "./overlay-fade.ts";

/** After this time, the overlay is hidden even if the fade or the page hasn't finished. */
const OVERLAY_HIDE_FALLBACK_DELAY = OVERLAY_EFFECT_DURATION + 200;

let mainWindowHiding = false;
let mainWindowHideTimer: NodeJS.Timeout | undefined;

/** Whether the overlay is being hidden */
export function isMainWindowHiding(): boolean {
  return mainWindowHiding;
}

/** Starts to hide the overlay. If its page is playing media, it becomes the compact player instead. */
export function hideMainWindow(): void {
  const window = state.mainWindow;
  // Otherwise an empty full-screen workspace would remain.
  if (!isWindowAvailable(window) || mediaWindows.isStaged(window)) return;
  // The compact player stays above other applications.
  if (mediaWindows.isCompact(window)) return;
  if (mediaTray.isPlaying(window.webContents) && detachMediaWindow(window)) return;
  if (!window.isVisible() || mainWindowHiding) return;
  disarmMainWindowBlurClose();
  mainWindowHiding = true;
  sendToPage(window.webContents, "onOverlayHiding");
  const opacity = window.getOpacity();
  fadeMainWindowOpacity(opacity, 0, overlayEffectDurationForOpacity(opacity, 0), completeMainWindowHide);
  mainWindowHideTimer = setTimeout(completeMainWindowHide, OVERLAY_HIDE_FALLBACK_DELAY);
}

/** Completes the hiding. The fade, the page and the time limit all call this; only the first call counts. */
export function completeMainWindowHide(): void {
  if (!mainWindowHiding) return;
  cancelMainWindowHideTransition();
  const window = state.mainWindow;
  if (!isWindowAvailable(window) || !window.isVisible()) return;
  state.mainWindowHiddenAt = Date.now();
  suppressWindowedFocusDuringOverlayHide();
  hideWindow(window);
  window.setOpacity(1);
}

/** Cancels the hiding and leaves the overlay as it is. */
export function cancelMainWindowHideTransition(): void {
  mainWindowHiding = false;
  clearTimeout(mainWindowHideTimer);
  cancelMainWindowOpacityTransition();
}

/** Starts to turn a manager into the compact player. Returns whether it does. */
export function detachMediaWindow(window: BrowserWindow, fromTray = false): boolean {
  const replaced = fromTray && isWindowAvailable(state.emptyPlayerWindow) ? state.emptyPlayerWindow : undefined;
  if (replaced) mediaWindows.rememberPlacement(replaced);
  if (!isWindowAvailable(window) || !mediaWindows.detach(window, fromTray, replaced)) return false;
  if (window === state.mainWindow) {
    disarmMainWindowBlurClose();
    cancelMainWindowHideTransition();
  }
  return true;
}
