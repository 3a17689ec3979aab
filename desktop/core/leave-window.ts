/**
 * Gives the keyboard back to the program in which people were before they turned to one of our windows. No system does so by itself when
 * that window goes, or stays only to play.
 */
import { app, type BrowserWindow } from "electron";
import { isWindowAvailable, state } from "../state.ts";
import { hideDockIcon } from "./dock-icon.ts";
import { FLOATING_LEVEL, IS_MAC, IS_WINDOWS } from "./platform.ts";

/** Whoever is in the window goes on in the program below it, and the window stays where it is. */
export function leaveWindow(window: BrowserWindow): void {
  if (!window.isFocused()) return;
  if (IS_WINDOWS) wakeWindowBelow(window);
  if (IS_MAC) leaveApplication();
}

/** Hides the window; whoever is in it goes on in the program below. */
export function hideWindow(window: BrowserWindow): void {
  const isInUse = window.isFocused();
  // Later is too late: Windows leaves the keyboard with a hidden window.
  if (isInUse && IS_WINDOWS) wakeWindowBelow(window);
  window.hide();
  if (isInUse && IS_MAC) leaveApplication();
}

/** Nobody comes from the windows that float, such as a player or the task bar of a second screen, so they are passed over. */
function wakeWindowBelow(window: BrowserWindow): void {
  const floats = window.isAlwaysOnTop();
  window.setAlwaysOnTop(false);
  window.blur();
  if (floats) window.setAlwaysOnTop(true, FLOATING_LEVEL);
}

/** macOS gives the keyboard to another application only when this one hides. Players stay on screen all the same. */
function leaveApplication(): void {
  const { onboardingWindow, openDialogs, windowedWindow } = state;
  const isShown = (window: BrowserWindow | undefined) => isWindowAvailable(window) && window.isVisible();
  // Of the windowed manager's slot only a player floats.
  const hasManager = isShown(windowedWindow) && !windowedWindow?.isAlwaysOnTop();
  if (hasManager || isShown(onboardingWindow) || openDialogs > 0) return;
  // Otherwise the players would hide as well.
  hideDockIcon();
  app.hide();
}
