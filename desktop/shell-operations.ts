/**
 * Operations that the core of the main process calls and that modules of their own provide. Each of them puts its
 * operations in here when it is loaded; until then an operation does what an application without that feature does.
 */
import type { BrowserWindow } from "electron";
import type { DesktopSettings, HotkeyStatus } from "../src/desktop/records.ts";
import { tDesktop } from "./translations.ts";

export interface ShellOperations {
  /** The global hotkey's module: makes the stored shortcut the active one, and answers whether it is. */
  registerHotkey(accelerator: string): HotkeyStatus;
  /** The appearance module: the native part of a window's look, such as the blur behind it. */
  applyDesktopAppearanceToWindow(window: BrowserWindow, settings: DesktopSettings): void;
  /** The tray's module: its icon follows the visibility of every window. */
  trackTrayWindow(window: BrowserWindow): void;
  /** The overlay placement's module: gives the overlay the stored size and place. */
  resetOverlayWindowBounds(): void;
  /** The update module: starts the interval between periodic checks again, or stops it. */
  scheduleUpdateChecks(): void;
  runStartupUpdateCheck(): void;
  scheduleAutoInstallCheckAfterHiddenDelay(): void;
  clearAutoInstallCheckTimer(): void;
}

export const shellOperations: ShellOperations = {
  registerHotkey: (accelerator) => ({
    success: false,
    accelerator,
    message: tDesktop("[[This keyboard shortcut is not active. =d8kgzq]]"),
  }),
  applyDesktopAppearanceToWindow: () => {},
  trackTrayWindow: () => {},
  resetOverlayWindowBounds: () => {},
  scheduleUpdateChecks: () => {},
  runStartupUpdateCheck: () => {},
  scheduleAutoInstallCheckAfterHiddenDelay: () => {},
  clearAutoInstallCheckTimer: () => {},
};
