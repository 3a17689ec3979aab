/**
 * Returns the focus to the program that was used before one of our windows. No system does this by itself when the
 * window is hidden, or stays open only as a player.
 */
import { app, type BrowserWindow } from "electron";
import { isWindowAvailable, state } from "../state.ts";
import { hideDockIcon } from "./dock-icon.ts";
import { FLOATING_LEVEL, IS_MAC, IS_WINDOWS } from "./platform.ts";

/** Gives the focus to the program below a window, without moving the window. */
export function releaseFocus(window: BrowserWindow): void {
  if (!window.isFocused()) return;
  if (IS_WINDOWS) wakeWindowBelow(window);
  if (IS_MAC) hideApplication();
}

/** Hides a window and gives the focus to the program below it. */
export function hideWindow(window: BrowserWindow): void {
  const isInUse = window.isFocused();
  // This has to happen first, because Windows leaves the focus with a hidden window.
  if (isInUse && IS_WINDOWS) wakeWindowBelow(window);
  window.hide();
  if (isInUse && IS_MAC) hideApplication();
}

/** Windows that are always on top, such as players, are skipped, because they weren't used before. */
function wakeWindowBelow(window: BrowserWindow): void {
  const floats = window.isAlwaysOnTop();
  window.setAlwaysOnTop(false);
  window.blur();
  if (floats) window.setAlwaysOnTop(true, FLOATING_LEVEL);
}

/** On macOS, another application only gets the focus if this one hides. Players stay visible anyway. */
function hideApplication(): void {
  const { onboardingWindow, openDialogs, windowedWindow } = state;
  const isShown = (window: BrowserWindow | undefined) => isWindowAvailable(window) && window.isVisible();
  // If the windowed manager's window is always on top, it is a player.
  const hasManager = isShown(windowedWindow) && !windowedWindow?.isAlwaysOnTop();
  if (hasManager || isShown(onboardingWindow) || openDialogs > 0) return;
  // Otherwise the players would be hidden, too.
  hideDockIcon();
  app.hide();
}
