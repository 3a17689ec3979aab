/** The windowed manager: its window, and how it and the dock of macOS keep in step with the overlay. */
import { type BrowserWindow, screen } from "electron";
import { DESKTOP_APP_NAME, hideDockIcon, IS_MAC, showDockIcon } from "../core/index.ts";
import { mediaTray, mediaWindows, noteManagerUse, reclaimMediaWindow } from "../media/index.ts";
import { getWindowRelativePath } from "../pages/index.ts";
import { isOnboardingNeeded, loadSettings } from "../settings/index.ts";
import { isWindowAvailable, state } from "../state.ts";
import { leavePlayer } from "./leave-player.ts";
import { attachMacWindowChrome, macWindowOptions } from "./mac-window-chrome.ts";
import { createManagerWindow, loadManagerPage, openManagerPage } from "./manager-window.ts";
import { createOnboardingWindow } from "./onboarding-window.ts";

const WINDOWED_FOCUS_SUPPRESSION_DELAY = 250;

let windowedWindowFocusRestoreTimer: NodeJS.Timeout | undefined;
let suppressWindowedFocusUntil = 0;

/** Creates the windowed manager in its slot, hidden, and starts loading its page. */
export function createWindowedWindow(relativePath?: string): BrowserWindow {
  // Many laptops have less room, and a larger window would begin above the screen or end behind the task bar.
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
    // Its page plays media: the window becomes the compact player. Of some players nobody knows whether they rest.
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

/** Shows the windowed manager, at the relative path if one is given. A new one opens where the overlay is. */
export function showWindowedMainWindow(relativePath?: string): void {
  if (isOnboardingNeeded()) {
    createOnboardingWindow();
    return;
  }
  const playerPath = leavePlayer(state.windowedWindow);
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

/** On macOS the application has a place in the dock only while its windowed manager is on screen. */
export function syncDockVisibility(): void {
  const { windowedWindow } = state;
  if (!isWindowAvailable(windowedWindow) || !windowedWindow.isVisible()) hideDockIcon();
  // Its player leaves the dock as it is: a film that is about to fill the screen would lose the keyboard.
  else if (!mediaWindows.isCompact(windowedWindow)) showDockIcon();
}

/**
 * macOS hands the focus of a hidden window to the next one of the same application. The windowed manager refuses it for
 * a moment, so that it goes back to where it was before the overlay came. One that the user is in already keeps it.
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

/** Whether the windowed manager has to stay where it is for the moment. */
export function isWindowedFocusSuppressed(): boolean {
  return Date.now() < suppressWindowedFocusUntil;
}

/** The windowed manager is gone, and what held it back with it. */
function endWindowedFocusSuppression(): void {
  clearTimeout(windowedWindowFocusRestoreTimer);
  suppressWindowedFocusUntil = 0;
}
