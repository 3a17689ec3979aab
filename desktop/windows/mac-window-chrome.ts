/**
 * The frame of the windowed manager on macOS. The page extends under the system's buttons, and is told when to leave
 * room for them.
 */
import type { BrowserWindow, BrowserWindowConstructorOptions } from "electron";
import { sendToPage } from "../pages/index.ts";
import { DESKTOP_APPEARANCE_BACKGROUND_COLOR } from "./app-window.ts";

export interface MacWindowChrome {
  /** Call this when the window has become the compact player, which has no buttons, or a manager again. */
  setCompact(compact: boolean): void;
}

/** The frame objects of windows that have such a frame */
export const windowChrome = new WeakMap<BrowserWindow, MacWindowChrome>();

/** Returns the options of a window with such a frame. */
export function macWindowOptions(): BrowserWindowConstructorOptions {
  return { titleBarStyle: "hidden", transparent: true, backgroundColor: DESKTOP_APPEARANCE_BACKGROUND_COLOR };
}

/** Informs the window's page about changes, as long as both exist. */
export function attachMacWindowChrome(window: BrowserWindow): void {
  let compact = false;
  const publish = () => {
    if (window.isDestroyed()) return;
    const state = { compact, focused: window.isFocused(), fullScreen: window.isFullScreen() };
    sendToPage(window.webContents, "onWindowChrome", state);
  };
  window.setWindowButtonVisibility(true);
  window.on("focus", publish);
  window.on("blur", publish);
  window.on("enter-full-screen", publish);
  window.on("leave-full-screen", publish);
  window.webContents.on("did-finish-load", publish);
  windowChrome.set(window, {
    setCompact(value) {
      compact = value;
      window.setWindowButtonVisibility(!compact);
      publish();
    },
  });
}
