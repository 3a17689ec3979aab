/** Creates the window of the overlay and its event handlers. */
import type { BrowserWindow } from "electron";
import { createAnnouncement, IS_MAC } from "../core/index.ts";
import { mediaWindows, noteManagerUse } from "../media/index.ts";
import { loadSettings } from "../settings/index.ts";
import { state } from "../state.ts";
import {
  createManagerWindow,
  floatWindow,
  framelessWindow,
  openManagerPage,
  syncDockVisibility,
} from "../windows/index.ts";
import { disarmMainWindowBlurClose, getArmedOverlay } from "./overlay-blur-close.ts";
import { hideMainWindow } from "./overlay-hiding.ts";
import { OVERLAY_WINDOW_HEIGHT, OVERLAY_WINDOW_WIDTH } from "./overlay-placement.ts";

const visibility = createAnnouncement<[visible: boolean]>();

/** Calls the listener whenever the overlay was shown or hidden. */
export const onOverlayVisibility = visibility.listen;

/** Creates the overlay in its slot, hidden, and starts to load its page. */
export function createWindow(relativePath?: string): BrowserWindow {
  const window = createManagerWindow("overlay", loadSettings(), {
    ...framelessWindow(),
    width: OVERLAY_WINDOW_WIDTH,
    height: OVERLAY_WINDOW_HEIGHT,
    fullscreenable: false,
    maximizable: false,
  });
  state.mainWindow = window;
  floatWindow(window);
  if (IS_MAC) window.setWindowButtonVisibility(false);

  // Another window may take over as the overlay later. Only canceling the close always applies to this one.
  const holdsSlot = () => state.mainWindow === window;
  window.on("close", (event) => {
    if (state.isQuitting || mediaWindows.isLeaving(window)) return;
    event.preventDefault();
    if (!mediaWindows.closesAsPlayer(window) && holdsSlot()) hideMainWindow();
  });
  window.on("closed", () => {
    if (!holdsSlot()) return;
    disarmMainWindowBlurClose();
    state.mainWindow = undefined;
  });
  window.on("focus", () => noteManagerUse(window, "overlay"));
  window.on("hide", () => {
    // macOS also sends this event when another window covers this one.
    if (!holdsSlot() || window.isVisible()) return;
    disarmMainWindowBlurClose();
    state.mainWindowHiddenAt ||= Date.now();
    visibility.tell(false);
    syncDockVisibility();
  });
  window.on("show", () => {
    if (!holdsSlot()) return;
    state.mainWindowHiddenAt = 0;
    visibility.tell(true);
    syncDockVisibility();
  });
  // On macOS, notifications of the workspace are used instead, because they also name the other application.
  if (!IS_MAC) {
    window.on("blur", () => {
      if (getArmedOverlay() === window) hideMainWindow();
    });
  }
  window.webContents.on("before-input-event", (event, input) => {
    if (!holdsSlot() || input.type !== "keyDown" || input.key !== "Escape" || input.isComposing) return;
    // In a player, the page first closes its own menus and dialogs, and then the stage.
    if (mediaWindows.isCompact(window)) return;
    event.preventDefault();
    hideMainWindow();
  });

  openManagerPage(window, relativePath);
  return window;
}
