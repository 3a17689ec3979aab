/**
 * Shows the overlay, usually with the global shortcut. It fades in over other applications while its page plays its own
 * effect.
 */
import type { BrowserWindow, WebContents } from "electron";
import { mediaWindows } from "../media/index.ts";
import { getWindowRelativePath, sendToPage } from "../pages/index.ts";
import { isOnboardingNeeded } from "../settings/index.ts";
import { isOnScreen, isWindowAvailable, state } from "../state.ts";
import {
  createOnboardingWindow,
  loadManagerPage,
  separatePlayer,
  showWindowedMainWindow,
  syncDockVisibility,
} from "../windows/index.ts";
import { armMainWindowBlurClose } from "./overlay-blur-close.ts";
import {
  cancelMainWindowOpacityTransition,
  fadeMainWindowOpacity,
  overlayEffectDurationForOpacity,
} from "./overlay-fade.ts";
import { cancelMainWindowHideTransition, hideMainWindow, isMainWindowHiding } from "./overlay-hiding.ts";
import { resetOverlayWindowBounds } from "./overlay-placement.ts";
import { createWindow } from "./overlay-window.ts";

/** Above this opacity, the fade ends together with the page's effect. */
const NEARLY_OPAQUE = 0.95;

/** Whether the window already shows this page; then it isn't loaded again. */
function showsPage(window: BrowserWindow, relativePath: string): boolean {
  const [shown, wanted] = [getWindowRelativePath(window), relativePath].map((path) => path.split("#")[0]);
  return shown === wanted && relativePath.includes("#");
}

/** Shows the overlay, at a relative path if one is given. If it is just being hidden, it comes back. */
export function showMainWindow(relativePath?: string): void {
  if (isOnboardingNeeded()) {
    createOnboardingWindow();
    return;
  }
  const playerPath = separatePlayer(state.mainWindow);
  const former = isWindowAvailable(state.mainWindow) ? state.mainWindow : undefined;
  const window = former ?? createWindow(relativePath || playerPath);
  const hasNewPage = !former || (relativePath !== undefined && !showsPage(former, relativePath));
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
  prepareMainWindowOverlayShown(window, hasNewPage);
  fadeMainWindowOpacity(opacity, 1, overlayEffectDurationForOpacity(opacity, 1));
}

function notifyOverlayShown(): void {
  const window = state.mainWindow;
  if (isWindowAvailable(window) && window.isVisible() && !isMainWindowHiding()) {
    sendToPage(window.webContents, "onOverlayShown");
  }
}

/** Pages that have to be told once they have loaded */
const awaited = new WeakSet<WebContents>();

/** Tells the overlay's page that it is visible, once it has loaded. Electron may not report a new load yet. */
function prepareMainWindowOverlayShown({ webContents: page }: BrowserWindow, hasNewPage: boolean): void {
  if (awaited.has(page)) return;
  if (!hasNewPage && !page.isLoadingMainFrame()) {
    notifyOverlayShown();
    return;
  }
  awaited.add(page);
  const tell = () => {
    if (awaited.delete(page)) notifyOverlayShown();
  };
  page.once("did-finish-load", tell);
  // If the page doesn't navigate, because of unsaved changes, there is no other event.
  page.once("did-stop-loading", tell);
}

/** The page's effect has ended, so the fade ends immediately. */
export function completeMainWindowShow(): void {
  const window = state.mainWindow;
  if (isMainWindowHiding() || !isWindowAvailable(window) || window.getOpacity() < NEARLY_OPAQUE) return;
  cancelMainWindowOpacityTransition();
  window.setOpacity(1);
}

/** Handles the global shortcut. If a windowed manager is open, it is shown, and nothing is hidden. */
export function toggleMainWindow(): void {
  const { mainWindow, windowedWindow } = state;
  if (isWindowAvailable(windowedWindow) && !mediaWindows.isCompact(windowedWindow)) showWindowedMainWindow();
  else if (mainWindow && isOnScreen(mainWindow) && !isMainWindowHiding() && !mediaWindows.isCompact(mainWindow)) {
    hideMainWindow();
  } else showMainWindow();
}

/** Starts to turn a compact player back into its manager. Returns whether it does. */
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
    // The overlay may have been hidden before it became a player.
    if (window === state.mainWindow) notifyOverlayShown();
  });
}
