/** The overlay's way off the screen: it fades while its page plays an effect of its own, and stays as it is behind. */
import type { BrowserWindow } from "electron";
import { hideWindow } from "../core/index.ts";
import { mediaTray, mediaWindows } from "../media/index.ts";
import { tellPage } from "../pages/index.ts";
import { isWindowAvailable, state } from "../state.ts";
import { suppressWindowedFocusDuringOverlayHide } from "../windows/index.ts";
import { disarmMainWindowBlurClose } from "./overlay-blur-close.ts";
import {
  cancelMainWindowOpacityTransition,
  fadeMainWindowOpacity,
  OVERLAY_EFFECT_DURATION,
  overlayEffectDurationForOpacity,
} from "./overlay-fade.ts";

/** A started hide ends after this long, whatever became of its fade and its page. */
const OVERLAY_HIDE_FALLBACK_DELAY = OVERLAY_EFFECT_DURATION + 200;

let mainWindowHiding = false;
let mainWindowHideTimer: NodeJS.Timeout | undefined;

/** Whether the overlay is on its way off the screen. */
export function isMainWindowHiding(): boolean {
  return mainWindowHiding;
}

/** Starts to hide the overlay. One whose page plays media becomes the compact player instead. */
export function hideMainWindow(): void {
  const window = state.mainWindow;
  // Without the stage's window its fullscreen workspace would stay behind, empty.
  if (!isWindowAvailable(window) || mediaWindows.isStaged(window)) return;
  // It lies over the other applications for good.
  if (mediaWindows.isCompact(window)) return;
  if (mediaTray.isPlaying(window.webContents) && detachMediaWindow(window)) return;
  if (!window.isVisible() || mainWindowHiding) return;
  disarmMainWindowBlurClose();
  mainWindowHiding = true;
  tellPage(window.webContents, "onOverlayHiding");
  const opacity = window.getOpacity();
  fadeMainWindowOpacity(opacity, 0, overlayEffectDurationForOpacity(opacity, 0), completeMainWindowHide);
  mainWindowHideTimer = setTimeout(completeMainWindowHide, OVERLAY_HIDE_FALLBACK_DELAY);
}

/** Ends a hide. Its fade, its page and its time limit all call this; the first one ends it. */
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

/** Leaves the overlay as it is in the middle of a hide. */
export function cancelMainWindowHideTransition(): void {
  mainWindowHiding = false;
  clearTimeout(mainWindowHideTimer);
  cancelMainWindowOpacityTransition();
}

/** Begins to turn a manager into the compact player; answers whether it does. */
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
