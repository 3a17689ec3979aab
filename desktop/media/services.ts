/**
 * Media across the application's windows: which page may play, the compact player that a manager can become, and what
 * the tray shows of it. No page of ours has a player yet, so these services answer as for an application at rest.
 */
import type { BrowserWindow, WebContents } from "electron";
import type { MediaPlaybackRecord } from "../../shared/desktop/index.ts";
import { createAnnouncement } from "../core/index.ts";

/** Turns a manager into the compact player and back. */
export interface MediaWindowController {
  /** Follows a window that may become a player. */
  attach(window: BrowserWindow): void;
  isCompact(window: BrowserWindow): boolean;
  /** Whether the window is on the fullscreen media stage. */
  isStaged(window: BrowserWindow): boolean;
  /** Gives a compact window its normal shape; answers whether it was one. */
  restore(window: BrowserWindow): boolean;
  /** Begins to make the window the compact player; answers whether it does. Only a page with active media can. */
  detach(window: BrowserWindow, fromTray?: boolean): boolean;
  /** Begins to make the compact player a manager again; `onRestore` runs once it has its normal shape. */
  reattach(window: BrowserWindow, onRestore: () => void): boolean;
}

/** `onModeChange` is called when a window has become compact or normal. */
function createMediaWindowController(
  _onModeChange: (window: BrowserWindow, compact: boolean) => void,
): MediaWindowController {
  return {
    attach: () => {},
    isCompact: () => false,
    isStaged: () => false,
    restore: () => false,
    detach: () => false,
    reattach: () => false,
  };
}

/** Lets one page at a time play. */
export interface MediaOwner {
  attach(page: WebContents): void;
  /** Whether another page plays, so that this one must not. */
  blocked(page: WebContents): boolean;
}

function createMediaOwner(): MediaOwner {
  return { attach: () => {}, blocked: () => false };
}

/** Knows the players of all pages for the tray. */
export interface MediaTrayController {
  attach(page: WebContents): void;
  /** The player that the tray shows, if there is any. */
  snapshot(): MediaPlaybackRecord | undefined;
  isPlaying(page: WebContents): boolean;
  /** Pauses or resumes that player, if it is still the page's own. */
  toggle(record: MediaPlaybackRecord): void;
}

/** `changed` is called when a player came, changed or went. */
function createMediaTrayController(_changed: () => void): MediaTrayController {
  return { attach: () => {}, snapshot: () => undefined, isPlaying: () => false, toggle: () => {} };
}

const modes = createAnnouncement<[window: BrowserWindow, compact: boolean]>();
const playback = createAnnouncement<[]>();

/** Calls the listener when a window has become the compact player, or a manager again. */
export const onMediaModeChange = modes.listen;
/** Calls the listener when what the tray shows of the players has changed. */
export const onPlaybackChange = playback.listen;

export const mediaTray = createMediaTrayController(playback.tell);
export const mediaOwner = createMediaOwner();
export const mediaWindows = createMediaWindowController(modes.tell);
