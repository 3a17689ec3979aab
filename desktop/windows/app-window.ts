/** What all windows of the application have in common, whatever they show. */
import { join } from "node:path";
import type { BrowserWindow, BrowserWindowConstructorOptions, WebPreferences } from "electron";
import { createAnnouncement, FLOATING_LEVEL, IS_MAC } from "../core/index.ts";
import { DESKTOP_FOLDER } from "../folders.ts";

/** Clear, whatever the settings: the page paints as much of a background as they ask for. */
export const DESKTOP_APPEARANCE_BACKGROUND_COLOR = "#00000000";

const created = createAnnouncement<[window: BrowserWindow]>();

/** Calls the listener with every window that the application creates from now on. */
export const onWindowCreated = created.listen;
/** Tells of a new window. Whoever creates one calls this before it shows anything. */
export const announceWindow = created.tell;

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

/** Keeps a frameless window above all others, on macOS on every workspace and over fullscreen applications too. */
export function floatWindow(window: BrowserWindow): void {
  window.setAlwaysOnTop(true, FLOATING_LEVEL);
  // Otherwise this changes the kind of the whole application, which loses its dock icon and falls behind all others.
  const options = { visibleOnFullScreen: true, skipTransformProcessType: true };
  if (IS_MAC) window.setVisibleOnAllWorkspaces(true, options);
}
