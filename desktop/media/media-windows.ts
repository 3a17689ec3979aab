/** Turns managers into the compact player and back, and ends players. Only a page that has media can become one. */
import type { BrowserWindow, WebContents } from "electron";
import type { MediaPlacement } from "../../shared/desktop/index.ts";
import { hideWindow, leaveWindow } from "../core/index.ts";
import { isWindowAvailable, state } from "../state.ts";
import { type FilmShape, readFilmShape, readMenuHeight } from "./compact-shape.ts";
import type { MediaOwner } from "./media-owner.ts";
import { PlayerWindow, type PlayerWindowHost } from "./player-window.ts";
import type { MediaTrayController } from "./tray-players.ts";

/** A page that lets go of media may only be on its way to the next film. In ms */
const MAY_COME_BACK = 400;
/** How long a page gets to close its player before its window goes without it. In ms */
const FAREWELL = 2500;

export interface MediaWindowController {
  /** Follows a window that may become a player. */
  attach(window: BrowserWindow): void;
  /** Follows a window that is a compact player from the start, and nothing else. */
  attachPlayer(window: BrowserWindow): void;
  isCompact(window: BrowserWindow): boolean;
  /** Whether the window is on the fullscreen media stage. */
  isStaged(window: BrowserWindow): boolean;
  /** Gives a compact window its normal shape; answers whether it was one. */
  restore(window: BrowserWindow): boolean;
  /** Begins to make the window the compact player; answers whether it does. `replacing` goes when it is there. */
  detach(window: BrowserWindow, fromTray?: boolean, replacing?: BrowserWindow): boolean;
  /** Begins to make the compact player a manager again; `onRestore` runs once it has its normal shape. */
  reattach(window: BrowserWindow, onRestore: () => void): boolean;
  /** The next player opens where this one is. */
  rememberPlacement(window: BrowserWindow): void;
  /** Ends a compact player: the overlay hides, every other window closes. Answers whether it was one. */
  dismiss(window: BrowserWindow): boolean;
  /** Somebody closes the window by the system's means; answers whether it ends as a player does, and so doesn't close now. */
  closesAsPlayer(window: BrowserWindow): boolean;
  /** Closes a window that the system would keep, once its page has saved. */
  closeForGood(window: BrowserWindow): void;
  /** Whether the window closes for good. */
  isLeaving(window: BrowserWindow): boolean;
  setStaged(window: BrowserWindow, staged: boolean): void;
  setFilm(window: BrowserWindow, visible: boolean, layout: unknown): void;
  setMenuHeight(window: BrowserWindow, height: unknown): boolean;
  drag(window: BrowserWindow, phase: unknown): void;
  /** The page has let go of media. */
  released(page: WebContents): void;
}

interface Services {
  owner: MediaOwner;
  tray: Pick<MediaTrayController, "close">;
  readPlacement(): MediaPlacement | undefined;
  savePlacement(placement: MediaPlacement): void;
  /** A window has become compact or normal. */
  onModeChange(window: BrowserWindow, compact: boolean): void;
  /** A compact player is on screen. */
  onPlayerShown(window: BrowserWindow): void;
}

/** The controller of all windows of the application. */
export function createMediaWindowController(services: Services): MediaWindowController {
  const { owner, tray } = services;
  const players = new Map<BrowserWindow, PlayerWindow>();
  /** Windows that close when they are told to, whatever they are */
  const leaving = new WeakSet<BrowserWindow>();
  /** Until then, pages have time to close their players. */
  const farewells = new Map<BrowserWindow, ReturnType<typeof setTimeout>>();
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
    attachPlayer: (window) => follow(window).takeCompactShape(),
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
      clearTimeout(farewells.get(window));
      farewells.delete(window);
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
      } else leaveWindow(window);
      owner.release(window.webContents);
      // Hidden, the windowed manager would take every press of the shortcut.
      if (window !== state.mainWindow) controller.closeForGood(window);
      return true;
    },
    closesAsPlayer(window) {
      const player = players.get(window);
      if (!player?.isCompact || leaving.has(window) || state.isQuitting) return false;
      if (farewells.has(window)) return true;
      const limit = tray.close(window.webContents) ? FAREWELL : 0;
      farewells.set(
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
    setFilm(window, visible, layout) {
      const film: FilmShape | undefined = visible ? readFilmShape(layout) : undefined;
      if (film || !visible) players.get(window)?.setFilm(film);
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
      }, MAY_COME_BACK);
    },
  };
  return controller;
}
