/**
 * What several modules of the main process know together: the window slots and the marks of this run. Each field
 * names the module that writes it; the others only read.
 */
import type { BrowserWindow } from "electron";
import type { DesktopWindowKind } from "../shared/desktop/index.ts";

export interface DesktopState {
  /** The overlay's slot (overlay-window.ts) */
  mainWindow: BrowserWindow | undefined;
  /** The windowed manager's slot (windowed-manager.ts) */
  windowedWindow: BrowserWindow | undefined;
  /** (onboarding-window.ts) */
  onboardingWindow: BrowserWindow | undefined;
  /** Players that have left their manager's slot, and which one that was (media/) */
  readonly standalonePlayers: Map<BrowserWindow, DesktopWindowKind>;
  /** The small player while nothing plays (empty-player/) */
  emptyPlayerWindow: BrowserWindow | undefined;
  /** The settings screen asked for the onboarding window (onboarding-window.ts) */
  onboardingOpenedFromSettings: boolean;
  /** When the overlay was last hidden, in milliseconds since the epoch; 0 while it is shown (overlay/) */
  mainWindowHiddenAt: number;
  /** Native dialogs that wait for an answer (overlay-blur-close.ts) */
  openDialogs: number;
  /** A deep link that arrived before start-up was ready; the last one wins (main.ts) */
  pendingDesktopProtocolUrl: string | undefined;
  /** From here on a deep link is handled when it arrives (main.ts) */
  desktopStartupReady: boolean;
  /** The windowed manager is the launch window; never taken back during a run (main.ts) */
  windowedLaunch: boolean;
  /** The page tools open on the next launch window (main.ts) */
  developerToolsLaunch: boolean;
  /** Closing the overlay closes it now, where it only hides it otherwise (quit.ts) */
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

/** Whether the window exists and has not been destroyed. Everybody asks this before using a window. */
export function isWindowAvailable(window: BrowserWindow | undefined): window is BrowserWindow {
  return window !== undefined && !window.isDestroyed();
}

/** The application's windows that exist at the moment. */
export function ownWindows(): BrowserWindow[] {
  const { emptyPlayerWindow, mainWindow, onboardingWindow, standalonePlayers, windowedWindow } = state;
  return [mainWindow, windowedWindow, onboardingWindow, emptyPlayerWindow, ...standalonePlayers.keys()].filter(
    isWindowAvailable,
  );
}

/** Whether the user can see the window. Some systems call a minimised one visible. */
export function isOnScreen(window: BrowserWindow): boolean {
  return !window.isDestroyed() && window.isVisible() && !window.isMinimized();
}
