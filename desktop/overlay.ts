/**
 * Shows and hides the overlay, many times a day and mostly by the global shortcut. It fades in and out over the other
 * applications while its page plays an effect of its own; the page stays as it is in between.
 */
import { app, type BrowserWindow } from "electron";
import { mediaTray, mediaWindows } from "./media/index.ts";
import { createOnboardingWindow, isOnboardingNeeded } from "./onboarding-window.ts";
import { armMainWindowBlurClose, disarmMainWindowBlurClose, isDialogOpen } from "./overlay-blur-close.ts";
import {
  cancelMainWindowOpacityTransition,
  fadeMainWindowOpacity,
  OVERLAY_EFFECT_DURATION,
  overlayEffectDurationForOpacity,
} from "./overlay-fade.ts";
import { resetOverlayWindowBounds } from "./overlay-placement.ts";
import { IS_MAC } from "./platform.ts";
import { isOnScreen, isWindowAvailable, ownWindows, state } from "./state.ts";
import { tellPage } from "./tell-page.ts";
import {
  showWindowedMainWindow,
  suppressWindowedFocusDuringOverlayHide,
  syncDockVisibility,
} from "./windowed-manager.ts";
import { createWindow, loadManagerPage } from "./windows.ts";

/** A started hide ends after this long, whatever became of its fade and its page. */
const OVERLAY_HIDE_FALLBACK_DELAY = OVERLAY_EFFECT_DURATION + 200;
/** Above this opacity the page's effect, when it is over, ends the fade too. */
const NEARLY_OPAQUE = 0.95;

let mainWindowHiding = false;
let mainWindowHideTimer: NodeJS.Timeout | undefined;

/** Shows the overlay, at the relative path if one is given. During a hide it comes back from where it is. */
export function showMainWindow(relativePath?: string): void {
  if (isOnboardingNeeded()) {
    createOnboardingWindow();
    return;
  }
  const former = isWindowAvailable(state.mainWindow) ? state.mainWindow : undefined;
  const window = former ?? createWindow(relativePath);
  if (former && relativePath) loadManagerPage(former, relativePath);
  if (window.isMinimized()) window.restore();
  const hasOwnBounds = mediaWindows.restore(window);
  const opacity = window.isVisible() ? window.getOpacity() : 0;
  cancelMainWindowHideTransition();
  if (!hasOwnBounds) resetOverlayWindowBounds();
  armMainWindowBlurClose();
  window.setOpacity(opacity);
  window.show();
  state.mainWindowHiddenAt = 0;
  syncDockVisibility();
  window.focus();
  prepareMainWindowOverlayShown(window, !former || Boolean(relativePath));
  fadeMainWindowOpacity(opacity, 1, overlayEffectDurationForOpacity(opacity, 1));
}

function tellOverlayShown(): void {
  const window = state.mainWindow;
  if (isWindowAvailable(window) && window.isVisible() && !mainWindowHiding) {
    tellPage(window.webContents, "onOverlayShown");
  }
}

/** Tells the overlay's page that it is on screen, once it has loaded. The platform may not know yet of a new load. */
function prepareMainWindowOverlayShown({ webContents: page }: BrowserWindow, hasNewPage: boolean): void {
  if (page.listeners("did-finish-load").includes(tellOverlayShown)) return;
  if (hasNewPage || page.isLoadingMainFrame()) page.once("did-finish-load", tellOverlayShown);
  else tellOverlayShown();
}

/** Starts to hide the overlay. One whose page plays media becomes the compact player instead. */
export function hideMainWindow(): void {
  const window = state.mainWindow;
  // Without the stage's window its fullscreen workspace would stay behind, empty.
  if (!isWindowAvailable(window) || mediaWindows.isStaged(window)) return;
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
  window.hide();
  window.setOpacity(1);
  // macOS gives the focus back to the application before only when all of this one is hidden.
  if (IS_MAC && !isDialogOpen() && !ownWindows().some(isOnScreen)) app.hide();
}

/** Leaves the overlay as it is in the middle of a hide. */
function cancelMainWindowHideTransition(): void {
  mainWindowHiding = false;
  clearTimeout(mainWindowHideTimer);
  cancelMainWindowOpacityTransition();
}

/** The page's own effect is over: the last steps of the fade would only hold it up. */
export function completeMainWindowShow(): void {
  const window = state.mainWindow;
  if (mainWindowHiding || !isWindowAvailable(window) || window.getOpacity() < NEARLY_OPAQUE) return;
  cancelMainWindowOpacityTransition();
  window.setOpacity(1);
}

/** What the global shortcut does. With a windowed manager open it shows that one and hides nothing. */
export function toggleMainWindow(): void {
  const { mainWindow, windowedWindow } = state;
  if (isWindowAvailable(windowedWindow) && !mediaWindows.isCompact(windowedWindow)) showWindowedMainWindow();
  else if (mainWindow && isOnScreen(mainWindow) && !mainWindowHiding && !mediaWindows.isCompact(mainWindow)) {
    hideMainWindow();
  } else showMainWindow();
}

/** Begins to turn a manager into the compact player; answers whether it does. */
export function detachMediaWindow(window: BrowserWindow, fromTray = false): boolean {
  if (!isWindowAvailable(window) || !mediaWindows.detach(window, fromTray)) return false;
  if (window === state.mainWindow) {
    disarmMainWindowBlurClose();
    cancelMainWindowHideTransition();
  }
  return true;
}

/** Begins to turn a compact player back into its manager; answers whether it does. */
export function reattachMediaWindow(window: BrowserWindow): boolean {
  return mediaWindows.reattach(window, () => {
    if (window === state.mainWindow) {
      cancelMainWindowHideTransition();
      armMainWindowBlurClose();
      state.mainWindowHiddenAt = 0;
    }
    window.show();
    syncDockVisibility();
    window.focus();
  });
}
