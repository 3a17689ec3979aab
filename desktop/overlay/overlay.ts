/**
 * Shows the overlay, many times a day and mostly by the global shortcut. It fades in over the other applications while
 * its page plays an effect of its own.
 */
import type { BrowserWindow, WebContents } from "electron";
import { mediaWindows } from "../media/index.ts";
import { getWindowRelativePath, tellPage } from "../pages/index.ts";
import { isOnboardingNeeded } from "../settings/index.ts";
import { isOnScreen, isWindowAvailable, state } from "../state.ts";
import {
  createOnboardingWindow,
  leavePlayer,
  loadManagerPage,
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

/** Above this opacity the page's effect, when it is over, ends the fade too. */
const NEARLY_OPAQUE = 0.95;

/** Whether the window has the page already, wherever on it: then it isn't loaded again. */
function showsPage(window: BrowserWindow, relativePath: string): boolean {
  const [shown, wanted] = [getWindowRelativePath(window), relativePath].map((path) => path.split("#")[0]);
  return shown === wanted && relativePath.includes("#");
}

/** Shows the overlay, at the relative path if one is given. During a hide it comes back from where it is. */
export function showMainWindow(relativePath?: string): void {
  if (isOnboardingNeeded()) {
    createOnboardingWindow();
    return;
  }
  const playerPath = leavePlayer(state.mainWindow);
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

function tellOverlayShown(): void {
  const window = state.mainWindow;
  if (isWindowAvailable(window) && window.isVisible() && !isMainWindowHiding()) {
    tellPage(window.webContents, "onOverlayShown");
  }
}

/** Pages that hear of it once they have loaded */
const awaited = new WeakSet<WebContents>();

/** Tells the overlay's page that it is on screen, once it has loaded. The platform may not know yet of a new load. */
function prepareMainWindowOverlayShown({ webContents: page }: BrowserWindow, hasNewPage: boolean): void {
  if (awaited.has(page)) return;
  if (!hasNewPage && !page.isLoadingMainFrame()) {
    tellOverlayShown();
    return;
  }
  awaited.add(page);
  const tell = () => {
    if (awaited.delete(page)) tellOverlayShown();
  };
  page.once("did-finish-load", tell);
  // Nothing else comes when the former page keeps its place, for the sake of unsaved words.
  page.once("did-stop-loading", tell);
}

/** The page's own effect is over: the last steps of the fade would only hold it up. */
export function completeMainWindowShow(): void {
  const window = state.mainWindow;
  if (isMainWindowHiding() || !isWindowAvailable(window) || window.getOpacity() < NEARLY_OPAQUE) return;
  cancelMainWindowOpacityTransition();
  window.setOpacity(1);
}

/** What the global shortcut does. With a windowed manager open it shows that one and hides nothing. */
export function toggleMainWindow(): void {
  const { mainWindow, windowedWindow } = state;
  if (isWindowAvailable(windowedWindow) && !mediaWindows.isCompact(windowedWindow)) showWindowedMainWindow();
  else if (mainWindow && isOnScreen(mainWindow) && !isMainWindowHiding() && !mediaWindows.isCompact(mainWindow)) {
    hideMainWindow();
  } else showMainWindow();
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
    // It may have been hidden before it became a player.
    if (window === state.mainWindow) tellOverlayShown();
  });
}
