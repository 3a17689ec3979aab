/** What the overlay and the windowed manager share: their page and its start arguments */
import { BrowserWindow, type BrowserWindowConstructorOptions } from "electron";
import {
  type DesktopSettings,
  type DesktopWindowKind,
  desktopAppearanceSnapshot,
  startArguments,
} from "../../shared/desktop/index.ts";
import { getAppIconFileName, getDesktopAssetPath } from "../core/index.ts";
import { mediaWindows, sharedWidgetArguments } from "../media/index.ts";
import { attachDesktopNavigationGuard, getDesktopAppUrl, watchPageFailures } from "../pages/index.ts";
import { desktopLanguageRecordSnapshot } from "../settings/index.ts";
import { announceWindow, pagePreferences } from "./app-window.ts";
import { applyDesktopAppearanceToWindow } from "./window-appearance.ts";

export const MANAGER_WINDOW_MIN_WIDTH = 860;
export const MANAGER_WINDOW_MIN_HEIGHT = 620;

/** Creates a manager, hidden and without a page. */
export function createManagerWindow(
  kind: DesktopWindowKind,
  settings: DesktopSettings,
  options: BrowserWindowConstructorOptions,
): BrowserWindow {
  const window = new BrowserWindow({
    minWidth: MANAGER_WINDOW_MIN_WIDTH,
    minHeight: MANAGER_WINDOW_MIN_HEIGHT,
    center: true,
    hasShadow: true,
    show: false,
    icon: getDesktopAssetPath(getAppIconFileName()),
    ...options,
    webPreferences: {
      ...pagePreferences(),
      // Capturing the application's own sound for the visualizer must not mute it.
      enableBlinkFeatures: "DesktopCaptureDisableLocalEchoControl",
      additionalArguments: [
        ...startArguments(desktopAppearanceSnapshot(settings), desktopLanguageRecordSnapshot(), kind),
        ...sharedWidgetArguments(),
      ],
    },
  });
  applyDesktopAppearanceToWindow(window, settings);
  announceWindow(window);
  mediaWindows.attach(window);
  return window;
}

/** Installs the guards for the window's page and loads it. `watchPageFailures` reports if this fails. */
export function openManagerPage(window: BrowserWindow, relativePath: string | undefined): void {
  attachDesktopNavigationGuard(window);
  watchPageFailures(window);
  loadManagerPage(window, relativePath);
}

/** Loads the manager's page at the relative path in an existing window. */
export function loadManagerPage(window: BrowserWindow, relativePath: string | undefined): void {
  window.loadURL(getDesktopAppUrl(relativePath)).catch(() => {
    // `openManagerPage` has installed a handler that reports the failure, and knows whether a newer load has replaced
    // this one.
  });
}
