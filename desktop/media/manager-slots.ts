/**
 * A manager that has become the compact player leaves its slot when a manager is needed again. It continues as a
 * separate player, and returns to its slot when the user wants that.
 */
import type { BrowserWindow } from "electron";
import type { DesktopWindowKind } from "../../shared/desktop/index.ts";
import { createAnnouncement } from "../core/index.ts";
import { sendToPage } from "../pages/index.ts";
import { isWindowAvailable, state } from "../state.ts";
import { mediaWindows } from "./services.ts";

const SLOTS = { overlay: "mainWindow", windowed: "windowedWindow" } as const satisfies Record<
  DesktopWindowKind,
  string
>;

const changes = createAnnouncement<[]>();

/** Calls the listener when another manager was used or has taken a slot. */
export const onManagersChange = changes.listen;

let lastUsed: DesktopWindowKind = "overlay";

/** Returns the managers that exist and aren't players, starting with the last used one. */
export function normalManagers(): BrowserWindow[] {
  const kinds: DesktopWindowKind[] = lastUsed === "overlay" ? ["overlay", "windowed"] : ["windowed", "overlay"];
  return kinds
    .map((kind) => state[SLOTS[kind]])
    .filter(isWindowAvailable)
    .filter((window) => !mediaWindows.isCompact(window));
}

/** Call this when the user has activated a manager. */
export function noteManagerUse(window: BrowserWindow, kind: DesktopWindowKind): void {
  if (state[SLOTS[kind]] !== window || mediaWindows.isCompact(window)) return;
  lastUsed = kind;
  changes.tell();
}

/** Returns which manager a window is, or was before it became a separate player. */
export function managerKind(window: BrowserWindow): DesktopWindowKind {
  return state.standalonePlayers.get(window) ?? (window === state.windowedWindow ? "windowed" : "overlay");
}

/** Turns the compact player in a slot into a separate player, so that the slot becomes free. */
export function releaseMediaWindow(window: BrowserWindow): void {
  const kind = managerKind(window);
  if (state[SLOTS[kind]] !== window) return;
  state.standalonePlayers.set(window, kind);
  state[SLOTS[kind]] = undefined;
  sendToPage(window.webContents, "onMediaStandalone", true);
}

function takeSlot(window: BrowserWindow, kind: DesktopWindowKind): void {
  state.standalonePlayers.delete(window);
  state[SLOTS[kind]] = window;
  sendToPage(window.webContents, "onMediaStandalone", false);
  changes.tell();
}

/** Call this when a manager was closed. If a separate player came from its slot, it returns there. */
export function reclaimMediaWindow(kind: DesktopWindowKind): void {
  if (state.isQuitting || isWindowAvailable(state[SLOTS[kind]])) return;
  const [window] = [...state.standalonePlayers].find(([each, from]) => from === kind && isWindowAvailable(each)) ?? [];
  if (window) takeSlot(window, kind);
}

/**
 * Returns a separate player to its slot and then calls `onTaken`. The manager that is there is closed first, once its
 * page has saved. If the user keeps it open, nothing changes.
 */
export function reclaimSlotFor(window: BrowserWindow, onTaken: () => void): void {
  const kind = state.standalonePlayers.get(window);
  if (!kind || !isWindowAvailable(window)) return;
  const take = () => {
    if (!isWindowAvailable(window)) return;
    if (state.standalonePlayers.has(window)) takeSlot(window, kind);
    onTaken();
  };
  const holder = state[SLOTS[kind]];
  if (!isWindowAvailable(holder)) take();
  else if (mediaWindows.isCompact(holder)) {
    releaseMediaWindow(holder);
    take();
  } else {
    holder.once("closed", () => {
      if (mediaWindows.isLeaving(holder)) take();
    });
    mediaWindows.closeForGood(holder);
  }
}
