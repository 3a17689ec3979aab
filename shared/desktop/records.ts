/**
 * The records that cross between the main process and the pages. Both sides import them from here,
 * so this file holds types and constants only.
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

/** Where the compact player was left, in screen coordinates. */
export interface MediaPlacement {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The desktop application's own settings, kept by the main process in "desktop-settings.json". */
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
  /** Milliseconds since the epoch, 0 when never */
  lastUpdateCheck: number;
  lastUpdatePromptVersion: string;
  language: LanguageCode | "";
  /** Milliseconds since the epoch, 0 when never */
  languageModified: number;
  onboardingComplete: boolean;
  /** Written by the media side; absent until then. */
  mediaPlayerPlacement?: MediaPlacement;
  mediaKeyTipShown?: boolean;
  /** Keys of other versions survive a load and a save. */
  [key: string]: unknown;
}

/** How a manager window looks; drives both the native window effect and the page's classes. */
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
  /** The operating system's platform name, such as "darwin" or "win32". */
  platform: string;
}

export interface HotkeyStatus {
  success: boolean;
  accelerator: string;
  /** Translated; empty on success. */
  message: string;
}

/** Sent to the page of the windowed manager on macOS. */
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

/** What every request that changes settings answers. */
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

/** What a page plays: an item in the scope of an account or collection. */
export interface MediaSource {
  scope: string;
  stackId: string;
}

/** Whether another page owns media, and what that one plays. */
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

/** The tray's view of a page's player. */
export interface MediaPlaybackRecord {
  sessionId: number;
  playing: boolean;
  canToggle: boolean;
}

/** What the tray or a media key asks of a page's player. "open-detached" brings the player into a window of its own; "close" ends it, as its own button does. */
export interface MediaCommand {
  sessionId: number;
  action: "play" | "pause" | "toggle" | "next" | "previous" | "open-detached" | "close";
  /** It comes from a media key: the id is the one under which the page has registered the keys. */
  hardware?: boolean;
}

/** The page fades out and answers with the id, or it fades in again. */
export type MediaCurtainMessage = { closed: true; id: number } | { closed: false; instant: boolean };

export interface MediaTransitionMessage {
  id: number;
  phase: "prepare" | "layout" | "in" | "cancel";
  replaceEmpty?: boolean;
}

/** An alert that a page shows. */
export interface ShownReminder {
  /** The same in every window that shows this alert. */
  key: string;
  /** What its bookmark is called; "" when nobody else may read it. */
  title: string;
}
