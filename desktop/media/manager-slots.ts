/**
 * A manager that has become the compact player leaves its slot when a manager is wanted again: it goes on as a player of its own, and
 * takes the slot back when its user wants it there.
 */
import type { BrowserWindow } from "electron";
import type { DesktopWindowKind } from "../../shared/desktop/index.ts";
import { createAnnouncement } from "../core/index.ts";
import { tellPage } from "../pages/index.ts";
import { isWindowAvailable, state } from "../state.ts";
import { mediaWindows } from "./services.ts";

const SLOTS = { overlay: "mainWindow", windowed: "windowedWindow" } as const satisfies Record<
  DesktopWindowKind,
  string
>;

const changes = createAnnouncement<[]>();

/** Calls the listener when another manager was used, or stands in a slot. */
export const onManagersChange = changes.listen;

let lastUsed: DesktopWindowKind = "overlay";

/** The managers that exist and are none of the players, the one that was used last first. */
export function normalManagers(): BrowserWindow[] {
  const kinds: DesktopWindowKind[] = lastUsed === "overlay" ? ["overlay", "windowed"] : ["windowed", "overlay"];
  return kinds
    .map((kind) => state[SLOTS[kind]])
    .filter(isWindowAvailable)
    .filter((window) => !mediaWindows.isCompact(window));
}

/** Somebody turns to a manager. */
export function noteManagerUse(window: BrowserWindow, kind: DesktopWindowKind): void {
  if (state[SLOTS[kind]] !== window || mediaWindows.isCompact(window)) return;
  lastUsed = kind;
  changes.tell();
}

/** Which manager the window is, or was before it became a player of its own. */
export function managerKind(window: BrowserWindow): DesktopWindowKind {
  return state.standalonePlayers.get(window) ?? (window === state.windowedWindow ? "windowed" : "overlay");
}

/** Makes the compact player in a slot a player of its own, and the slot free. */
export function releaseMediaWindow(window: BrowserWindow): void {
  const kind = managerKind(window);
  if (state[SLOTS[kind]] !== window) return;
  state.standalonePlayers.set(window, kind);
  state[SLOTS[kind]] = undefined;
  tellPage(window.webContents, "onMediaStandalone", true);
}

function takeSlot(window: BrowserWindow, kind: DesktopWindowKind): void {
  state.standalonePlayers.delete(window);
  state[SLOTS[kind]] = window;
  tellPage(window.webContents, "onMediaStandalone", false);
  changes.tell();
}

/** A manager has closed: the player that came from its slot, if there is one, takes it back. */
export function reclaimMediaWindow(kind: DesktopWindowKind): void {
  if (state.isQuitting || isWindowAvailable(state[SLOTS[kind]])) return;
  const [window] = [...state.standalonePlayers].find(([each, from]) => from === kind && isWindowAvailable(each)) ?? [];
  if (window) takeSlot(window, kind);
}

/**
 * Gives a player of its own its slot back, and then calls `onTaken`. The manager that holds it goes first, once its page has saved; when its
 * user keeps it, everything stays as it is.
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
