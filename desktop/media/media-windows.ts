/**
 * Turns managers into the compact player and back, and closes players. Only a page that has claimed media can become a
 * player.
 */
import type { BrowserWindow, WebContents } from "electron";
import type { MediaPlacement } from "../../shared/desktop/index.ts";
import { hideWindow, releaseFocus } from "../core/index.ts";
import { isWindowAvailable, state } from "../state.ts";
import { readMenuHeight, readVideoShape, type VideoShape } from "./compact-shape.ts";
import type { MediaOwner } from "./media-owner.ts";
import { PlayerWindow, type PlayerWindowHost } from "./player-window.ts";
import type { MediaTrayController } from "./tray-players.ts";

/**
 * How long to wait after a page has released media, because it may only be changing to the next video. In milliseconds
 */
const DISMISS_DELAY = 400;
/** How long a page may take to close its player before its window is closed. In milliseconds */
const CLOSE_TIMEOUT = 2500;

export interface MediaWindowController {
  /** Starts to track a window that can become a player. */
  attach(window: BrowserWindow): void;
  /** Starts to track a window that is always a compact player. */
  attachPlayer(window: BrowserWindow): void;
  isCompact(window: BrowserWindow): boolean;
  /** Whether the window shows media full screen */
  isStaged(window: BrowserWindow): boolean;
  /** Gives a compact window its normal shape. Returns false if it wasn't compact. */
  restore(window: BrowserWindow): boolean;
  /**
   * Starts to turn the window into the compact player. Returns whether it does. `replacing` is closed once the player
   * is visible.
   */
  detach(window: BrowserWindow, fromTray?: boolean, replacing?: BrowserWindow): boolean;
  /** Starts to turn the compact player back into a manager. `onRestore` is called when it has its normal shape. */
  reattach(window: BrowserWindow, onRestore: () => void): boolean;
  /** Stores the position of this player for the next one. */
  rememberPlacement(window: BrowserWindow): void;
  /**
   * Ends a compact player: the overlay is hidden, any other window closes. Returns false if the window isn't compact.
   */
  dismiss(window: BrowserWindow): boolean;
  /**
   * Call this when the user closes the window with the system's controls. Returns true if only its player ends, so that
   * the window must stay open.
   */
  closesAsPlayer(window: BrowserWindow): boolean;
  /** Closes a window that would otherwise only be hidden, once its page has saved. */
  closeForGood(window: BrowserWindow): void;
  /** Whether the window is really being closed */
  isLeaving(window: BrowserWindow): boolean;
  setStaged(window: BrowserWindow, staged: boolean): void;
  setVideo(window: BrowserWindow, visible: boolean, layout: unknown): void;
  setMenuHeight(window: BrowserWindow, height: unknown): boolean;
  drag(window: BrowserWindow, phase: unknown): void;
  /** Call this when a page has released media. */
  released(page: WebContents): void;
}

interface Services {
  owner: MediaOwner;
  tray: Pick<MediaTrayController, "close">;
  readPlacement(): MediaPlacement | undefined;
  savePlacement(placement: MediaPlacement): void;
  /** Called when a window has become compact or normal */
  onModeChange(window: BrowserWindow, compact: boolean): void;
  /** Called when a compact player is on screen */
  onPlayerShown(window: BrowserWindow): void;
}

/** Creates the controller for all windows of the application. */
export function createMediaWindowController(services: Services): MediaWindowController {
  const { owner, tray } = services;
  const players = new Map<BrowserWindow, PlayerWindow>();
  /** Windows that are really closed when they are told to close */
  const leaving = new WeakSet<BrowserWindow>();
  /** Timeouts for pages that are closing their players */
  const closing = new Map<BrowserWindow, ReturnType<typeof setTimeout>>();
  const host: PlayerWindowHost = {
    readPlacement: services.readPlacement,
    savePlacement: services.savePlacement,
    changed: services.onModeChange,
    shown: services.onPlayerShown,
  };
  const follow = (window: BrowserWindow) => {
    const player = new PlayerWindow(window, host);
    players.set(window, player);
    window.once("closed", () => {
      players.delete(window);
      state.standalonePlayers.delete(window);
    });
    return player;
  };

  const controller: MediaWindowController = {
    attach: (window) => void follow(window),
    attachPlayer: (window) => follow(window).applyCompactShape(),
    isCompact: (window) => players.get(window)?.isCompact === true,
    isStaged: (window) => players.get(window)?.isStaged === true,
    restore(window) {
      leaving.delete(window);
      return players.get(window)?.restore() === true;
    },
    detach(window, fromTray = false, replacing) {
      const player = players.get(window);
      if (!player || !isWindowAvailable(window) || state.isQuitting || leaving.has(window)) return false;
      if (player.isCompact) {
        if (fromTray) {
          if (window.isMinimized()) window.restore();
          window.show();
        }
        return true;
      }
      if (!owner.owns(window.webContents)) return false;
      if (!player.isDetaching) player.detach(fromTray, isWindowAvailable(replacing));
      return true;
    },
    reattach(window, onRestore) {
      const player = players.get(window);
      if (!player?.isCompact || !isWindowAvailable(window) || state.isQuitting) return false;
      player.reattach(onRestore);
      return true;
    },
    rememberPlacement: (window) => players.get(window)?.rememberPlacement(),
    dismiss(window) {
      clearTimeout(closing.get(window));
      closing.delete(window);
      const player = players.get(window);
      if (!player?.isCompact || !isWindowAvailable(window)) return false;
      if (leaving.has(window)) return true;
      if (player.isStaged) {
        void player.setStaged(false).then(() => controller.dismiss(window));
        return true;
      }
      const isManager = window === state.mainWindow || window === state.windowedWindow;
      if (isManager) {
        hideWindow(window);
        player.restore();
      } else releaseFocus(window);
      owner.release(window.webContents);
      // A hidden windowed manager would otherwise be shown at every press of the shortcut.
      if (window !== state.mainWindow) controller.closeForGood(window);
      return true;
    },
    closesAsPlayer(window) {
      const player = players.get(window);
      if (!player?.isCompact || leaving.has(window) || state.isQuitting) return false;
      if (closing.has(window)) return true;
      const limit = tray.close(window.webContents) ? CLOSE_TIMEOUT : 0;
      closing.set(
        window,
        setTimeout(() => controller.dismiss(window), limit),
      );
      return true;
    },
    closeForGood(window) {
      leaving.add(window);
      window.close();
    },
    isLeaving: (window) => leaving.has(window),
    setStaged: (window, staged) => void players.get(window)?.setStaged(staged),
    setVideo(window, visible, layout) {
      const shape: VideoShape | undefined = visible ? readVideoShape(layout) : undefined;
      if (shape || !visible) players.get(window)?.setVideo(shape);
    },
    setMenuHeight(window, height) {
      const wanted = readMenuHeight(height);
      return wanted !== undefined && players.get(window)?.setMenu(wanted) === true;
    },
    drag: (window, phase) => players.get(window)?.drag(phase),
    released(page) {
      const window = [...players.keys()].find((each) => isWindowAvailable(each) && each.webContents === page);
      if (!window || !controller.isCompact(window)) return;
      setTimeout(() => {
        if (isWindowAvailable(window) && !owner.owns(page)) controller.dismiss(window);
      }, DISMISS_DELAY);
    },
  };
  return controller;
}
