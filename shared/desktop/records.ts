/**
 * Types of the data that the main process and the pages exchange. Both import this file, so it only contains types and
 * constants.
 */
import type { LanguageCode } from "../language/index.ts";

export const APPEARANCE_MODES = ["solid", "transparent", "blur"] as const;
export type DesktopAppearanceMode = (typeof APPEARANCE_MODES)[number];

export const VIBRANCY_MATERIALS = [
  "titlebar",
  "selection",
  "menu",
  "popover",
  "sidebar",
  "header",
  "hud",
  "fullscreen-ui",
  "under-window",
] as const;
export type DesktopVibrancyMaterial = (typeof VIBRANCY_MATERIALS)[number];

export const OVERLAY_SIZES = [
  "default",
  "compact",
  "large",
  "full",
  "left-sidebar",
  "right-sidebar",
  "top-half",
  "bottom-half",
] as const;
export type DesktopOverlaySize = (typeof OVERLAY_SIZES)[number];

/** The last position of the compact player, in screen coordinates */
export interface MediaPlacement {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The settings of the desktop application, which the main process stores in "desktop-settings.json" */
export interface DesktopSettings {
  hotkey: string;
  browserMode: "default" | "custom";
  browserPath: string;
  desktopWindowBackgroundEnabled: boolean;
  desktopAppearanceMode: DesktopAppearanceMode;
  desktopBackdropBlur: boolean;
  /** 0 to 40 */
  desktopBackdropBlurAmount: number;
  desktopVibrancyMaterial: DesktopVibrancyMaterial;
  /** Percent */
  desktopBackgroundImageOpacity: number;
  /** Percent */
  desktopWindowTransparency: number;
  desktopOverlaySize: DesktopOverlaySize;
  autoDownloadUpdates: boolean;
  autoInstallUpdates: boolean;
  autoUpdatePrompted: boolean;
  /** Unix time in milliseconds, or 0 for never */
  lastUpdateCheck: number;
  lastUpdatePromptVersion: string;
  language: LanguageCode | "";
  /** Unix time in milliseconds, or 0 for never */
  languageModified: number;
  onboardingComplete: boolean;
  /** Absent until the player has been moved */
  mediaPlayerPlacement?: MediaPlacement;
  mediaKeyTipShown?: boolean;
  /** Keys of other versions are kept when the file is loaded and saved. */
  [key: string]: unknown;
}

/** The look of a manager window, which controls both the native window effect and the page's classes */
export interface DesktopWindowAppearance {
  enabled: boolean;
  mode: DesktopAppearanceMode;
  backdropBlur: boolean;
  backdropBlurAmount: number;
  vibrancyMaterial: DesktopVibrancyMaterial;
  backgroundImageOpacity: number;
  transparency: number;
}

export type DesktopWindowKind = "overlay" | "windowed";

export interface DesktopBuildInfo {
  channel: "production" | "development";
  distribution: "direct" | "mas";
  updateMode: "direct" | "store";
  isMas: boolean;
  /** The platform name of the operating system, such as "darwin" or "win32" */
  platform: string;
}

export interface HotkeyStatus {
  success: boolean;
  accelerator: string;
  /** Already translated; empty if successful */
  message: string;
}

/** Sent to the page of the normal manager window on macOS */
export interface WindowChromeState {
  compact: boolean;
  focused: boolean;
  fullScreen: boolean;
}

export interface DesktopUpdateState {
  currentVersion: string;
  latestVersion: string;
  phase?: string;
  status: string;
  downloadedVersion: string;
  downloadedUpdateReady: boolean;
  supported: boolean;
  lastUpdateCheck: number;
  error: string;
}

export interface UpdateCheckResult {
  currentVersion: string;
  latestVersion: string;
  updateAvailable: boolean;
  downloadUrl: string;
  updateZipUrl: string;
  checkedAt: number;
  code?: string;
  error?: true;
  message?: string;
  rawMessage?: string;
}

/** The answer to every request that changes settings */
export interface SettingsAnswer {
  settings: DesktopSettings;
  hotkeyStatus: HotkeyStatus;
}

export interface BrowserChoice {
  settings: DesktopSettings;
  browserPath: string;
}

export interface AutoUpdateAnswer {
  settings: DesktopSettings;
  prompted: boolean;
}

export interface ThemeAuthoringScreenshot {
  mediaType: "image/png";
  /** A data URL */
  data: string;
  width: number;
  height: number;
}

/** What a page is playing: an item and the account or collection that it belongs to */
export interface MediaSource {
  scope: string;
  stackId: string;
}

/** Whether another page owns media playback, and what it is playing */
export interface MediaOwnershipState {
  blocked: boolean;
  source: MediaSource | null;
}

export interface ManagerMediaFolder {
  scope: string;
  id: string;
}

export interface ManagerMediaSearch {
  scope: string;
  query: string | null;
}

/** The state of a page's player, as shown in the tray */
export interface MediaPlaybackRecord {
  sessionId: number;
  playing: boolean;
  canToggle: boolean;
}

/**
 * A command from the tray or from a media key to a page's player. "open-detached" moves the player to its own window;
 * "close" ends it like its close button.
 */
export interface MediaCommand {
  sessionId: number;
  action: "play" | "pause" | "toggle" | "next" | "previous" | "open-detached" | "close";
  /** The command comes from a media key, and `sessionId` is the id with which the page has registered the keys */
  hardware?: boolean;
}

/** Tells the page to fade out and to answer with the id, or to fade in again. */
export type MediaCurtainMessage = { closed: true; id: number } | { closed: false; instant: boolean };

export interface MediaTransitionMessage {
  id: number;
  phase: "prepare" | "layout" | "in" | "cancel";
  replaceEmpty?: boolean;
}

/** The alert of a reminder in a page */
export interface ShownReminder {
  /** Identical in every window that shows this alert */
  key: string;
  /** The title of the bookmark, or "" if it is confidential */
  title: string;
}
