/**
 * The player that is opened from the tray. If a page has a player, that one is used. Otherwise an empty player is
 * opened and connected to a manager, which reports what it could play and starts playing when a button is pressed. The
 * real player then replaces the empty one.
 */
import type { WebContents } from "electron";
import { channelOf, type MessageName } from "../../shared/desktop/index.ts";
import {
  mediaOwner,
  mediaTray,
  mediaWindows,
  normalManagers,
  onDocumentEnd,
  onManagersChange,
  onMediaModeChange,
  onPlayerShown,
} from "../media/index.ts";
import { createWindow, showMainWindow } from "../overlay/index.ts";
import { sendToPage } from "../pages/index.ts";
import { isOnboardingNeeded } from "../settings/index.ts";
import { isWindowAvailable, state } from "../state.ts";
import { createOnboardingWindow, onWindowCreated, showWindowedMainWindow } from "../windows/index.ts";
import { createEmptyPlayerWindow } from "./empty-player-window.ts";

const BUTTONS: ReadonlySet<unknown> = new Set(["previous", "play", "next"]);

/** Pages that can play for the empty player */
const queueManagers = new Set<WebContents>();
/** Increased whenever the empty player is connected to another manager, so that older messages are ignored */
let pairing = 0;
let manager: WebContents | undefined;
/** What the manager could play */
let queueState: unknown = null;

function send(page: WebContents | undefined, name: MessageName, ...news: unknown[]): void {
  if (page && !page.isDestroyed()) page.send(channelOf(name), ...news);
}

const emptyPage = () => (isWindowAvailable(state.emptyPlayerWindow) ? state.emptyPlayerWindow.webContents : undefined);
const sendQueueState = () => send(emptyPage(), "emptyQueueState", pairing, queueState);

/** Connects the empty player to the manager that was last used among those that can play. */
function updateEmptyPlayer(): void {
  const managers = emptyPage() ? normalManagers().map(({ webContents }) => webContents) : [];
  const next = managers.find((page) => queueManagers.has(page));
  if (next === manager) return;
  send(manager, "watchMediaQueue", null);
  manager = next;
  pairing++;
  queueState = null;
  sendQueueState();
  send(manager, "watchMediaQueue", pairing);
}

/** Call this when a manager's page has become able or unable to play for the empty player. */
export function setQueueManager(page: WebContents, isReady: boolean): void {
  if (isReady) queueManagers.add(page);
  else queueManagers.delete(page);
  updateEmptyPlayer();
}

/** Whether the manager may start playing: the empty player still exists and is still connected to this manager */
export function confirmStartMediaQueue(page: WebContents, id: unknown): boolean {
  return emptyPage() !== undefined && page === manager && id === pairing;
}

/** Passes what the manager could play to the empty player. */
export function setEmptyQueueState(page: WebContents, id: unknown, next: unknown): void {
  if (!confirmStartMediaQueue(page, id)) return;
  queueState = next ?? null;
  sendQueueState();
}

/** Shows the existing player or an empty one. Called by the tray's menu. */
export function openTrayPlayer(): void {
  if (isOnboardingNeeded()) {
    createOnboardingWindow();
    return;
  }
  if (mediaTray.openDetached()) return;
  if (isWindowAvailable(state.emptyPlayerWindow)) {
    state.emptyPlayerWindow.show();
    state.emptyPlayerWindow.focus();
    return;
  }
  // Something has to play the media. The overlay can do this while it is hidden.
  if (normalManagers().length === 0 && !isWindowAvailable(state.mainWindow)) createWindow();
  const window = createEmptyPlayerWindow();
  window.webContents.on("did-finish-load", sendQueueState);
  window.on("closed", () => {
    if (state.emptyPlayerWindow === window) state.emptyPlayerWindow = undefined;
    updateEmptyPlayer();
  });
  updateEmptyPlayer();
}

/** Call this when a page has a player. If the empty player is waiting for it, it is opened in its place. */
export function openWaitingPlayer(page: WebContents): void {
  if (emptyPage() && page === manager && !mediaOwner.blocked(page)) openTrayPlayer();
}

/** Call this when a button of the empty player was pressed. */
export function handleEmptyPlayerAction(id: unknown, action: unknown, list: unknown): void {
  if (action === "close") state.emptyPlayerWindow?.close();
  else if (action === "manager") {
    const { windowedWindow } = state;
    if (isWindowAvailable(windowedWindow) && windowedWindow.webContents === manager) showWindowedMainWindow();
    else showMainWindow();
  } else if (id === pairing && manager) {
    const isList = action === "providers" && Array.isArray(list);
    const isButton = BUTTONS.has(action);
    if (isList || (isButton && !mediaTray.openDetached())) {
      sendToPage(manager, "onStartMediaQueue", pairing, String(action), list);
    }
  }
}

/** Listens to changes of managers and players until the application quits. */
export function installEmptyPlayer(): void {
  onWindowCreated(({ webContents: page }) => {
    onDocumentEnd(page, () => {
      if (queueManagers.delete(page)) updateEmptyPlayer();
    });
  });
  onManagersChange(updateEmptyPlayer);
  onMediaModeChange(updateEmptyPlayer);
  onPlayerShown((window) => {
    if (window === state.emptyPlayerWindow || !isWindowAvailable(state.emptyPlayerWindow)) return;
    mediaWindows.closeForGood(state.emptyPlayerWindow);
  });
}
