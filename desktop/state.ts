/**
 * State that several modules of the main process share: the slots of windows and flags of this run. Each comment names
 * the modules that write the field; others only read it.
 */
import type { BrowserWindow } from "electron";
import type { DesktopWindowKind } from "../shared/desktop/index.ts";

export interface DesktopState {
  /** The overlay (overlay-window.ts) */
  mainWindow: BrowserWindow | undefined;
  /** The windowed manager (windowed-manager.ts) */
  windowedWindow: BrowserWindow | undefined;
  /** The onboarding window (onboarding-window.ts) */
  onboardingWindow: BrowserWindow | undefined;
  /** Players that have left a manager's slot, with the kind of this manager (media/) */
  readonly standalonePlayers: Map<BrowserWindow, DesktopWindowKind>;
  /** The small player while nothing is playing (empty-player/) */
  emptyPlayerWindow: BrowserWindow | undefined;
  /** The onboarding window was opened from the settings (onboarding-window.ts) */
  onboardingOpenedFromSettings: boolean;
  /** When the overlay was last hidden, as Unix time in milliseconds; 0 while it is shown (overlay/) */
  mainWindowHiddenAt: number;
  /** The number of open native dialogs (overlay-blur-close.ts) */
  openDialogs: number;
  /** The last deep link that arrived before the application was ready (main.ts) */
  pendingDesktopProtocolUrl: string | undefined;
  /** Deep links are now handled immediately (main.ts) */
  desktopStartupReady: boolean;
  /** The application opens the windowed manager, until it quits (main.ts) */
  windowedLaunch: boolean;
  /** The next window is opened with developer tools (main.ts; reset by launch-window.ts) */
  developerToolsLaunch: boolean;
  /** Closing the overlay really closes it, instead of hiding it (wherever quitting starts or is canceled) */
  isQuitting: boolean;
}

export const state: DesktopState = {
  mainWindow: undefined,
  windowedWindow: undefined,
  onboardingWindow: undefined,
  standalonePlayers: new Map(),
  emptyPlayerWindow: undefined,
  onboardingOpenedFromSettings: false,
  mainWindowHiddenAt: 0,
  openDialogs: 0,
  pendingDesktopProtocolUrl: undefined,
  desktopStartupReady: false,
  windowedLaunch: false,
  developerToolsLaunch: false,
  isQuitting: false,
};

/** Whether a window exists and has not been destroyed. Check this before using a window. */
export function isWindowAvailable(window: BrowserWindow | undefined): window is BrowserWindow {
  return window !== undefined && !window.isDestroyed();
}

/** Returns all windows of the application that currently exist. */
export function ownWindows(): BrowserWindow[] {
  const { emptyPlayerWindow, mainWindow, onboardingWindow, standalonePlayers, windowedWindow } = state;
  return [mainWindow, windowedWindow, onboardingWindow, emptyPlayerWindow, ...standalonePlayers.keys()].filter(
    isWindowAvailable,
  );
}

/** Whether the user can see the window. Some systems consider minimized windows visible. */
export function isOnScreen(window: BrowserWindow): boolean {
  return !window.isDestroyed() && window.isVisible() && !window.isMinimized();
}
