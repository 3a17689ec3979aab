/** Creates the two manager windows, the overlay and the windowed manager, with everything that they react to. */
import { join } from "node:path";
import { BrowserWindow, type BrowserWindowConstructorOptions, type WebPreferences } from "electron";
import type { DesktopSettings, DesktopWindowKind } from "../shared/desktop/index.ts";
import { desktopAppearanceSnapshot } from "./appearance.ts";
import { getAppIconFileName, getDesktopAssetPath } from "./assets.ts";
import { DESKTOP_APP_NAME } from "./build-info.ts";
import { DESKTOP_FOLDER } from "./folders.ts";
import { attachMacWindowChrome, macWindowOptions } from "./mac-window-chrome.ts";
import { mediaWindows } from "./media/index.ts";
import { attachDesktopNavigationGuard } from "./navigation.ts";
import { hideMainWindow } from "./overlay.ts";
import { disarmMainWindowBlurClose, getArmedOverlay } from "./overlay-blur-close.ts";
import {
  OVERLAY_WINDOW_HEIGHT,
  OVERLAY_WINDOW_MIN_HEIGHT,
  OVERLAY_WINDOW_MIN_WIDTH,
  OVERLAY_WINDOW_WIDTH,
} from "./overlay-placement.ts";
import { getDesktopAppUrl } from "./page-addresses.ts";
import { watchPageFailures } from "./page-failures.ts";
import { IS_MAC } from "./platform.ts";
import { desktopLanguageRecordSnapshot, loadSettings } from "./settings.ts";
import { startArguments } from "./start-arguments.ts";
import { state } from "./state.ts";
import { trackTrayWindow } from "./tray.ts";
import { clearAutoInstallCheckTimer, scheduleAutoInstallCheckAfterHiddenDelay } from "./updates/index.ts";
import { applyDesktopAppearanceToWindow, DESKTOP_APPEARANCE_BACKGROUND_COLOR } from "./window-appearance.ts";
import { endWindowedFocusSuppression, syncDockVisibility } from "./windowed-manager.ts";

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
  return {
    frame: false,
    titleBarStyle: "hidden",
    transparent: true,
    backgroundColor: DESKTOP_APPEARANCE_BACKGROUND_COLOR,
  };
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
  applyDesktopAppearanceToWindow(window, settings);
  trackTrayWindow(window);
  mediaWindows.attach(window);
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
    if (!holdsSlot()) return;
    disarmMainWindowBlurClose();
    state.mainWindow = undefined;
  });
  window.on("hide", () => {
    if (!holdsSlot()) return;
    disarmMainWindowBlurClose();
    state.mainWindowHiddenAt ||= Date.now();
    scheduleAutoInstallCheckAfterHiddenDelay();
    syncDockVisibility();
  });
  window.on("show", () => {
    if (!holdsSlot()) return;
    state.mainWindowHiddenAt = 0;
    clearAutoInstallCheckTimer();
    syncDockVisibility();
  });
  // On macOS the notices of the whole workspace decide, which know the other application too.
  if (!IS_MAC) {
    window.on("blur", () => {
      if (getArmedOverlay() === window) hideMainWindow();
    });
  }
  window.webContents.on("before-input-event", (event, input) => {
    if (!holdsSlot() || input.type !== "keyDown" || input.key !== "Escape" || input.isComposing) return;
    // On the stage the page closes its own dialogs first, and then the stage.
    if (mediaWindows.isStaged(window)) return;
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
    ...(IS_MAC ? macWindowOptions() : { backgroundColor: "#111111" }),
  });
  state.windowedWindow = window;
  if (IS_MAC) attachMacWindowChrome(window);

  const holdsSlot = () => state.windowedWindow === window;
  window.on("close", (event) => {
    // Its page plays media: the window becomes the compact player.
    if (holdsSlot() && mediaWindows.detach(window)) event.preventDefault();
  });
  window.on("closed", () => {
    if (!holdsSlot()) return;
    endWindowedFocusSuppression();
    state.windowedWindow = undefined;
    syncDockVisibility();
  });
  window.on("hide", syncDockVisibility);
  window.on("show", syncDockVisibility);

  openPage(window, relativePath);
  return window;
}
