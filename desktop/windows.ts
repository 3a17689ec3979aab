/** Creates the two manager windows, the overlay and the windowed manager, with everything that they react to. */
import { join } from "node:path";
import { BrowserWindow, type BrowserWindowConstructorOptions, type WebPreferences } from "electron";
import type { DesktopSettings, DesktopWindowKind } from "../src/desktop/records.ts";
import { desktopAppearanceSnapshot } from "./appearance.ts";
import { DESKTOP_APP_NAME, IS_DEV_BUILD } from "./build-info.ts";
import { DESKTOP_FOLDER } from "./folders.ts";
import { hideMainWindow, syncDockVisibility } from "./manager-visibility.ts";
import { attachDesktopNavigationGuard } from "./navigation.ts";
import { getDesktopAppUrl } from "./page-addresses.ts";
import { watchPageFailures } from "./page-failures.ts";
import { IS_MAC, IS_WINDOWS } from "./platform.ts";
import { desktopLanguageRecordSnapshot, loadSettings } from "./settings.ts";
import { shellOperations } from "./shell-operations.ts";
import { startArguments } from "./start-arguments.ts";
import { state } from "./state.ts";

const OVERLAY_CONTENT_WIDTH = 1342;
const OVERLAY_CONTENT_HEIGHT = 902;
/** A transparent margin on every side of the content, for its shadow */
const OVERLAY_WINDOW_SHADOW_INSET = 48;
export const OVERLAY_WINDOW_WIDTH = OVERLAY_CONTENT_WIDTH + 2 * OVERLAY_WINDOW_SHADOW_INSET;
export const OVERLAY_WINDOW_HEIGHT = OVERLAY_CONTENT_HEIGHT + 2 * OVERLAY_WINDOW_SHADOW_INSET;
export const OVERLAY_WINDOW_MIN_WIDTH = 860;
export const OVERLAY_WINDOW_MIN_HEIGHT = 620;

const CLEAR = "#00000000";

/** The path of a file in the folder of icons. */
export function getDesktopAssetPath(fileName: string): string {
  return join(DESKTOP_FOLDER, "assets", fileName);
}

export function getAppIconFileName(): string {
  if (IS_WINDOWS) return "dovenix.ico";
  return IS_DEV_BUILD ? "dovenix-dev.png" : "dovenix.png";
}

/** What all our pages run under: the bridge in a world of its own, and no way to the system around it. */
export function pagePreferences(): WebPreferences {
  return {
    preload: join(DESKTOP_FOLDER, "preload.cjs"),
    contextIsolation: true,
    sandbox: true,
    nodeIntegration: false,
  };
}

/** The options of a window without the system's frame, through which the desktop shows. */
export function framelessWindow(): BrowserWindowConstructorOptions {
  return { frame: false, titleBarStyle: "hidden", transparent: true, backgroundColor: CLEAR };
}

function managerWindow(
  kind: DesktopWindowKind,
  settings: DesktopSettings,
  options: BrowserWindowConstructorOptions,
): BrowserWindow {
  const window = new BrowserWindow({
    minWidth: OVERLAY_WINDOW_MIN_WIDTH,
    minHeight: OVERLAY_WINDOW_MIN_HEIGHT,
    center: true,
    hasShadow: true,
    show: false,
    icon: getDesktopAssetPath(getAppIconFileName()),
    ...options,
    webPreferences: {
      ...pagePreferences(),
      // Capturing the application's own sound, to draw it, must not mute it.
      enableBlinkFeatures: "DesktopCaptureDisableLocalEchoControl",
      additionalArguments: startArguments(desktopAppearanceSnapshot(settings), desktopLanguageRecordSnapshot(), kind),
    },
  });
  shellOperations.applyDesktopAppearanceToWindow(window, settings);
  shellOperations.trackTrayWindow(window);
  return window;
}

/** Guards the window's page and loads it; a failed load is reported by the page's watch. */
function openPage(window: BrowserWindow, relativePath: string | undefined): void {
  attachDesktopNavigationGuard(window);
  watchPageFailures(window);
  loadManagerPage(window, relativePath);
}

/** Shows the manager page at the relative path in a window that exists. */
export function loadManagerPage(window: BrowserWindow, relativePath: string | undefined): void {
  window.loadURL(getDesktopAppUrl(relativePath)).catch(() => {
    // The page's watch has the failure too, and knows which loads were only replaced by newer ones.
  });
}

/** Keeps a frameless window above all others, on macOS on every workspace and over fullscreen applications too. */
export function floatWindow(window: BrowserWindow): void {
  window.setAlwaysOnTop(true, "floating");
  if (IS_MAC) window.setVisibleOnAllWorkspaces(true, { visibleOnFullScreen: true });
}

/** Creates the overlay in its slot, hidden, and starts loading its page. */
export function createWindow(relativePath?: string): BrowserWindow {
  const window = managerWindow("overlay", loadSettings(), {
    ...framelessWindow(),
    width: OVERLAY_WINDOW_WIDTH,
    height: OVERLAY_WINDOW_HEIGHT,
    fullscreenable: false,
    maximizable: false,
  });
  state.mainWindow = window;
  floatWindow(window);
  if (IS_MAC) window.setWindowButtonVisibility(false);

  // The slot can pass on to another window while this one lives; only cancelling the close holds for it always.
  const holdsSlot = () => state.mainWindow === window;
  window.on("close", (event) => {
    if (state.isQuitting) return;
    event.preventDefault();
    if (holdsSlot()) hideMainWindow();
  });
  window.on("closed", () => {
    if (holdsSlot()) state.mainWindow = undefined;
  });
  window.on("hide", () => {
    if (!holdsSlot()) return;
    state.mainWindowHiddenAt ||= Date.now();
    shellOperations.scheduleAutoInstallCheckAfterHiddenDelay();
    syncDockVisibility();
  });
  window.on("show", () => {
    if (!holdsSlot()) return;
    state.mainWindowHiddenAt = 0;
    shellOperations.clearAutoInstallCheckTimer();
    syncDockVisibility();
  });
  window.webContents.on("before-input-event", (event, input) => {
    if (!holdsSlot() || input.type !== "keyDown" || input.key !== "Escape") return;
    event.preventDefault();
    hideMainWindow();
  });

  openPage(window, relativePath);
  return window;
}

/** Creates the windowed manager in its slot, hidden, and starts loading its page. */
export function createWindowedWindow(relativePath?: string): BrowserWindow {
  const window = managerWindow("windowed", loadSettings(), {
    width: 1220,
    height: 820,
    title: DESKTOP_APP_NAME,
    // On macOS the page reaches to the window's upper edge, under the system's buttons.
    ...(IS_MAC
      ? { titleBarStyle: "hidden", transparent: true, backgroundColor: CLEAR }
      : { backgroundColor: "#111111" }),
  });
  state.windowedWindow = window;
  window.on("closed", () => {
    if (state.windowedWindow !== window) return;
    state.windowedWindow = undefined;
    syncDockVisibility();
  });
  window.on("hide", syncDockVisibility);
  window.on("show", syncDockVisibility);

  openPage(window, relativePath);
  return window;
}
