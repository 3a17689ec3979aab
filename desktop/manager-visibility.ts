/** Shows and hides the two managers, and chooses between them when the application is opened. */
import { app } from "electron";
import { createOnboardingWindow, isOnboardingNeeded } from "./onboarding-window.ts";
import { getWindowRelativePath } from "./page-addresses.ts";
import { isWindowAvailable, state } from "./state.ts";
import { createWindow, createWindowedWindow, loadManagerPage } from "./windows.ts";

/** Shows the overlay, at the relative path if one is given. */
export function showMainWindow(relativePath?: string): void {
  if (isOnboardingNeeded()) {
    createOnboardingWindow();
    return;
  }
  let window = state.mainWindow;
  if (!isWindowAvailable(window)) window = createWindow(relativePath);
  else if (relativePath) loadManagerPage(window, relativePath);
  if (window.isMinimized()) window.restore();
  window.show();
  state.mainWindowHiddenAt = 0;
  window.focus();
}

/** Hides the overlay; its page stays as it is. */
export function hideMainWindow(): void {
  const window = state.mainWindow;
  if (!isWindowAvailable(window) || !window.isVisible()) return;
  state.mainWindowHiddenAt = Date.now();
  window.hide();
}

/** Shows the windowed manager, at the relative path if one is given. A new one opens where the overlay is. */
export function showWindowedMainWindow(relativePath?: string): void {
  if (isOnboardingNeeded()) {
    createOnboardingWindow();
    return;
  }
  let window = state.windowedWindow;
  if (!isWindowAvailable(window)) {
    window = createWindowedWindow(relativePath || getWindowRelativePath(state.mainWindow));
  } else if (relativePath) {
    loadManagerPage(window, relativePath);
  }
  if (window.isMinimized()) window.restore();
  window.show();
  window.focus();
}

/** On macOS the application has a place in the dock only while its windowed manager is on screen. */
export function syncDockVisibility(): void {
  if (!app.dock) return;
  if (isWindowAvailable(state.windowedWindow) && state.windowedWindow.isVisible()) void app.dock.show();
  else app.dock.hide();
}

/** Shows the manager that opening the application means in this run, at the relative path if one is given. */
export function showLaunchWindow(relativePath?: string): void {
  if (state.windowedLaunch || isWindowAvailable(state.windowedWindow)) showWindowedMainWindow(relativePath);
  else showMainWindow(relativePath);
  if (state.developerToolsLaunch) openDeveloperTools();
}

function openDeveloperTools(): void {
  const window = isWindowAvailable(state.windowedWindow) ? state.windowedWindow : state.mainWindow;
  if (!isWindowAvailable(window)) return;
  state.developerToolsLaunch = false;
  const page = window.webContents;
  const open = () => page.openDevTools({ mode: "right" });
  if (page.isLoadingMainFrame()) page.once("did-finish-load", open);
  else open();
}
