/**
 * Media in all windows of the application: which page may play, the compact player that a manager can become, its state
 * in the tray, and the media keys.
 */
import { type BrowserWindow, globalShortcut } from "electron";
import type { MediaPlacement } from "../../shared/desktop/index.ts";
import { createAnnouncement } from "../core/index.ts";
import { loadSettings, saveSettings } from "../settings/index.ts";
import { createManagerPlaces } from "./manager-places.ts";
import { createMediaOwner } from "./media-owner.ts";
import { createMediaWindowController, type MediaWindowController } from "./media-windows.ts";
import { createPinnedMediaKeys } from "./pinned-media-keys.ts";
import { createMediaTrayController } from "./tray-players.ts";

const modes = createAnnouncement<[window: BrowserWindow, compact: boolean]>();
const shown = createAnnouncement<[window: BrowserWindow]>();
const playback = createAnnouncement<[]>();

/** Calls the listener when a window has become the compact player or a manager again. */
export const onMediaModeChange = modes.listen;
/** Calls the listener when a manager is on screen as the compact player. */
export const onPlayerShown = shown.listen;
/** Calls the listener when the state of the players in the tray has changed. */
export const onPlaybackChange = playback.listen;

export const mediaOwner = createMediaOwner((released) => {
  managerPlaces.ownerChanged();
  if (released) mediaWindows.released(released);
});
export const managerPlaces = createManagerPlaces(mediaOwner);
export const mediaTray = createMediaTrayController(playback.tell, (page) => !mediaOwner.blocked(page));
export const mediaKeys = createPinnedMediaKeys(globalShortcut);
export const mediaWindows: MediaWindowController = createMediaWindowController({
  owner: mediaOwner,
  tray: mediaTray,
  readPlacement() {
    const { x, y, width, height } = loadSettings().mediaPlayerPlacement ?? {};
    // The file can contain anything, but Electron throws if these aren't numbers.
    const isValid = [x, y, width, height].every((part) => Number.isFinite(part));
    return isValid ? ({ x, y, width, height } as MediaPlacement) : undefined;
  },
  savePlacement(mediaPlayerPlacement) {
    try {
      saveSettings({ ...loadSettings(), mediaPlayerPlacement });
    } catch (error) {
      // The position is still remembered until the application quits.
      console.warn("Could not store the position of the player.", error);
    }
  },
  onModeChange: modes.tell,
  onPlayerShown: shown.tell,
});
