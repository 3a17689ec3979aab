/**
 * The player that the tray opens. While a page has one, that is it. Otherwise an empty one opens and is paired with a manager, which
 * says what it could play and begins when a button is pressed; the real player then takes the empty one's place.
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
import { tellPage } from "../pages/index.ts";
import { isOnboardingNeeded } from "../settings/index.ts";
import { isWindowAvailable, state } from "../state.ts";
import { createOnboardingWindow, onWindowCreated, showWindowedMainWindow } from "../windows/index.ts";
import { createEmptyPlayerWindow } from "./empty-player-window.ts";

const BUTTONS: ReadonlySet<unknown> = new Set(["previous", "play", "next"]);

/** Pages that can play for the empty player */
const queueManagers = new Set<WebContents>();
/** Rises with every change of the pair, so that what was said before counts no longer */
let pairing = 0;
let manager: WebContents | undefined;
/** What the manager could play */
let queueState: unknown = null;

function send(page: WebContents | undefined, name: MessageName, ...news: unknown[]): void {
  if (page && !page.isDestroyed()) page.send(channelOf(name), ...news);
}

const emptyPage = () => (isWindowAvailable(state.emptyPlayerWindow) ? state.emptyPlayerWindow.webContents : undefined);
const tellState = () => send(emptyPage(), "emptyQueueState", pairing, queueState);

/** Pairs the empty player with the manager that was used last and can play. */
function updateEmptyPlayer(): void {
  const managers = emptyPage() ? normalManagers().map(({ webContents }) => webContents) : [];
  const next = managers.find((page) => queueManagers.has(page));
  if (next === manager) return;
  send(manager, "watchMediaQueue", null);
  manager = next;
  pairing++;
  queueState = null;
  tellState();
  send(manager, "watchMediaQueue", pairing);
}

/** A manager's page can play for the empty player, or can't any more. */
export function setQueueManager(page: WebContents, isReady: boolean): void {
  if (isReady) queueManagers.add(page);
  else queueManagers.delete(page);
  updateEmptyPlayer();
}

/** Whether the manager may begin now: the empty player is still there and still its own. */
export function confirmStartMediaQueue(page: WebContents, id: unknown): boolean {
  return emptyPage() !== undefined && page === manager && id === pairing;
}

/** What the manager could play, for the empty player to show. */
export function setEmptyQueueState(page: WebContents, id: unknown, next: unknown): void {
  if (!confirmStartMediaQueue(page, id)) return;
  queueState = next ?? null;
  tellState();
}

/** What the tray's entry does: brings forward the player that there is, or an empty one. */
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
  // Somebody has to play. The overlay does it unseen.
  if (normalManagers().length === 0 && !isWindowAvailable(state.mainWindow)) createWindow();
  const window = createEmptyPlayerWindow();
  window.webContents.on("did-finish-load", tellState);
  window.on("closed", () => {
    if (state.emptyPlayerWindow === window) state.emptyPlayerWindow = undefined;
    updateEmptyPlayer();
  });
  updateEmptyPlayer();
}

/** A page has a player now. When the empty one waits for it, it opens in its place. */
export function openWaitingPlayer(page: WebContents): void {
  if (emptyPage() && page === manager && !mediaOwner.blocked(page)) openTrayPlayer();
}

/** A button of the empty player was pressed. */
export function takeEmptyPlayerAction(id: unknown, action: unknown, list: unknown): void {
  if (action === "close") state.emptyPlayerWindow?.close();
  else if (action === "manager") {
    const { windowedWindow } = state;
    if (isWindowAvailable(windowedWindow) && windowedWindow.webContents === manager) showWindowedMainWindow();
    else showMainWindow();
  } else if (id === pairing && manager) {
    const isList = action === "providers" && Array.isArray(list);
    const isButton = BUTTONS.has(action);
    if (isList || (isButton && !mediaTray.openDetached())) {
      tellPage(manager, "onStartMediaQueue", pairing, String(action), list);
    }
  }
}

/** Follows the managers and players of this run. */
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
