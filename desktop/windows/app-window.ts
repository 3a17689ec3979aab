/** What all windows of the application share */
import { join } from "node:path";
import type { BrowserWindow, BrowserWindowConstructorOptions, WebPreferences } from "electron";
import { createAnnouncement, FLOATING_LEVEL, IS_MAC } from "../core/index.ts";
import { DESKTOP_FOLDER } from "../folders.ts";

/** Always transparent, because the page draws the background itself */
export const DESKTOP_APPEARANCE_BACKGROUND_COLOR = "#00000000";

const created = createAnnouncement<[window: BrowserWindow]>();

/** Calls the listener with every window that the application creates from now on. */
export const onWindowCreated = created.listen;
/** Announces a new window. Call this before the window shows anything. */
export const announceWindow = created.tell;

/** The web preferences of all our pages: an isolated bridge, and no access to the system */
export function pagePreferences(): WebPreferences {
  return {
    preload: join(DESKTOP_FOLDER, "preload.cjs"),
    contextIsolation: true,
    sandbox: true,
    nodeIntegration: false,
  };
}

/** Returns the options of a transparent window without the system's frame. */
export function framelessWindow(): BrowserWindowConstructorOptions {
  return {
    frame: false,
    titleBarStyle: "hidden",
    transparent: true,
    backgroundColor: DESKTOP_APPEARANCE_BACKGROUND_COLOR,
  };
}

/**
 * Keeps a frameless window above all others; on macOS also on every workspace and above applications in full screen.
 */
export function floatWindow(window: BrowserWindow): void {
  window.setAlwaysOnTop(true, FLOATING_LEVEL);
  // Otherwise macOS would change the type of the whole application, which would lose its dock icon and move behind all
  // others.
  const options = { visibleOnFullScreen: true, skipTransformProcessType: true };
  if (IS_MAC) window.setVisibleOnAllWorkspaces(true, options);
}
