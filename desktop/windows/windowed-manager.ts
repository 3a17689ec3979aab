/** The windowed manager, and its coordination with the overlay and the dock of macOS */
import { type BrowserWindow, screen } from "electron";
import { DESKTOP_APP_NAME, hideDockIcon, IS_MAC, showDockIcon } from "../core/index.ts";
import { mediaTray, mediaWindows, noteManagerUse, reclaimMediaWindow } from "../media/index.ts";
import { getWindowRelativePath } from "../pages/index.ts";
import { isOnboardingNeeded, loadSettings } from "../settings/index.ts";
import { isWindowAvailable, state } from "../state.ts";
import { attachMacWindowChrome, macWindowOptions } from "./mac-window-chrome.ts";
import { createManagerWindow, loadManagerPage, openManagerPage } from "./manager-window.ts";
import { createOnboardingWindow } from "./onboarding-window.ts";
import { separatePlayer } from "./separate-player.ts";

const WINDOWED_FOCUS_SUPPRESSION_DELAY = 250;

let windowedWindowFocusRestoreTimer: NodeJS.Timeout | undefined;
let suppressWindowedFocusUntil = 0;

/** Creates the windowed manager in its slot, hidden, and starts to load its page. */
export function createWindowedWindow(relativePath?: string): BrowserWindow {
  // On smaller screens, the window would otherwise extend beyond the edges.
  const room = screen.getPrimaryDisplay().workAreaSize;
  const window = createManagerWindow("windowed", loadSettings(), {
    width: Math.min(1220, room.width),
    height: Math.min(820, room.height),
    title: DESKTOP_APP_NAME,
    ...(IS_MAC ? macWindowOptions() : { backgroundColor: "#111111" }),
  });
  state.windowedWindow = window;
  if (IS_MAC) attachMacWindowChrome(window);

  const holdsSlot = () => state.windowedWindow === window;
  window.on("close", (event) => {
    // If its page is playing media, the window becomes the compact player. Some players don't report whether they are
    // paused.
    const mayPlay = holdsSlot() && !mediaTray.rests(window.webContents);
    const staysOpen = mediaWindows.closesAsPlayer(window) || (mayPlay && mediaWindows.detach(window));
    if (staysOpen) event.preventDefault();
  });
  window.on("focus", () => noteManagerUse(window, "windowed"));
  window.on("closed", () => {
    if (!holdsSlot()) return;
    endWindowedFocusSuppression();
    state.windowedWindow = undefined;
    reclaimMediaWindow("windowed");
    syncDockVisibility();
  });
  window.on("hide", syncDockVisibility);
  window.on("show", syncDockVisibility);

  openManagerPage(window, relativePath);
  return window;
}

/** Shows the windowed manager, at the relative path if given. A new one opens the same page as the overlay. */
export function showWindowedMainWindow(relativePath?: string): void {
  if (isOnboardingNeeded()) {
    createOnboardingWindow();
    return;
  }
  const playerPath = separatePlayer(state.windowedWindow);
  let window = state.windowedWindow;
  if (!isWindowAvailable(window)) {
    window = createWindowedWindow(relativePath || playerPath || getWindowRelativePath(state.mainWindow));
  } else if (relativePath) {
    loadManagerPage(window, relativePath);
  }
  if (window.isMinimized()) window.restore();
  mediaWindows.restore(window);
  window.show();
  syncDockVisibility();
  window.focus();
}

/** On macOS, the application only appears in the dock while its windowed manager is on screen. */
export function syncDockVisibility(): void {
  const { windowedWindow } = state;
  if (!isWindowAvailable(windowedWindow) || !windowedWindow.isVisible()) hideDockIcon();
  // Don't change the dock for a player: a video that is about to fill the screen would lose the focus.
  else if (!mediaWindows.isCompact(windowedWindow)) showDockIcon();
}

/**
 * When a window is hidden, macOS focuses the next window of the same application. The windowed manager refuses the
 * focus for a moment, so that it returns to the application that was used before the overlay. If the user is already in
 * the windowed manager, it keeps the focus.
 */
export function suppressWindowedFocusDuringOverlayHide(): void {
  const window = state.windowedWindow;
  if (!IS_MAC || !isWindowAvailable(window) || !window.isVisible() || window.isFocused()) return;
  clearTimeout(windowedWindowFocusRestoreTimer);
  suppressWindowedFocusUntil = Date.now() + WINDOWED_FOCUS_SUPPRESSION_DELAY;
  window.setFocusable(false);
  windowedWindowFocusRestoreTimer = setTimeout(() => {
    if (!window.isDestroyed()) window.setFocusable(true);
  }, WINDOWED_FOCUS_SUPPRESSION_DELAY);
}

/** Whether the windowed manager must not get the focus at the moment */
export function isWindowedFocusSuppressed(): boolean {
  return Date.now() < suppressWindowedFocusUntil;
}

/** Call this when the windowed manager was closed, so that it no longer has to be kept from taking the focus. */
function endWindowedFocusSuppression(): void {
  clearTimeout(windowedWindowFocusRestoreTimer);
  suppressWindowedFocusUntil = 0;
}
