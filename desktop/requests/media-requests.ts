/**
 * Handles notices and requests about media that pages send through the bridge, after checking that they come from our
 * own pages.
 */
import { type BrowserWindow, type IpcMainEvent, type IpcMainInvokeEvent, ipcMain } from "electron";
import { channelOf, type MediaOwnershipState, type MessageName } from "../../shared/desktop/index.ts";
import { IS_MAC } from "../core/index.ts";
import {
  confirmStartMediaQueue,
  handleEmptyPlayerAction,
  openWaitingPlayer,
  setEmptyQueueState,
  setQueueManager,
} from "../empty-player/index.ts";
import {
  grantAudioCapture,
  handlePageAnswer,
  managerKind,
  managerPlaces,
  mediaKeys,
  mediaOwner,
  mediaTray,
  mediaWindows,
  openMediaKeySettings,
  readScope,
  readSource,
  reclaimSlotFor,
  takeMediaKeyTip,
} from "../media/index.ts";
import { detachMediaWindow, reattachMediaWindow, showMainWindow } from "../overlay/index.ts";
import { getWindowRelativePath, managerFromEvent, sendToPage, windowFromEvent } from "../pages/index.ts";
import { isOnScreen, ownWindows, state } from "../state.ts";
import { showWindowedMainWindow } from "../windows/index.ts";

type Notice = (window: BrowserWindow, ...sent: unknown[]) => void;

/** Shows the manager to which a player belongs, at the path if given. */
function showManagerOf(player: BrowserWindow, relativePath?: string): void {
  if (managerKind(player) === "windowed") showWindowedMainWindow(relativePath);
  else showMainWindow(relativePath);
}

/** Returns a path in the player's own account, given by its URL fragment, or undefined if it is invalid. */
function pathOf(player: BrowserWindow, destination: unknown): string | undefined {
  if (typeof destination !== "string" || !/^#.{1,500}$/.test(destination)) return undefined;
  return getWindowRelativePath(player).split("#")[0] + destination;
}

function restoreMediaWindow(window: BrowserWindow): void {
  const restore = () => {
    if (!reattachMediaWindow(window)) showManagerOf(window);
  };
  if (!state.standalonePlayers.has(window)) restore();
  else if (!mediaWindows.isStaged(window)) reclaimSlotFor(window, restore);
}

function setMediaActive(window: BrowserWindow, active: unknown, scope: unknown): void {
  const page = window.webContents;
  if (active === true) {
    const known = readScope(scope);
    if (known !== undefined) mediaOwner.claim(page, known);
  } else if (active === false) mediaOwner.release(page);
}

/** Notices from the pages of managers, including those that are players now */
const NOTICES: Partial<Record<MessageName, Notice>> = {
  setMediaActive,
  setMediaSource({ webContents }, sent) {
    const source = sent === null ? null : readSource(sent);
    if (source !== undefined) mediaOwner.setSource(webContents, source);
  },
  setManagerMediaFolder: ({ webContents }, sent) => managerPlaces.setFolder(webContents, sent),
  setManagerMediaSearch: ({ webContents }, sent) => managerPlaces.setSearch(webContents, sent),
  setMediaPlayback({ webContents }, record) {
    if (!mediaOwner.blocked(webContents)) mediaTray.report(webContents, record);
  },
  setTrayPlayer({ webContents }, id, available) {
    mediaTray.offer(webContents, id, available === true);
    if (available === true) openWaitingPlayer(webContents);
  },
  setPinnedMediaKeys({ webContents }, id, pinned, toggle) {
    if (pinned === true && mediaOwner.blocked(webContents)) return;
    mediaKeys.set(webContents, id, pinned === true, toggle === true);
  },
  mediaQueueReady: ({ webContents }, isReady) => setQueueManager(webContents, isReady === true),
  setEmptyQueueState: ({ webContents }, id, next) => setEmptyQueueState(webContents, id, next),
  detachMediaWindow(window, reveal) {
    if (!mediaOwner.blocked(window.webContents)) detachMediaWindow(window, reveal === true);
  },
  restoreMediaWindow,
  setMediaFullscreen(window, on) {
    if (on === false) mediaWindows.setStaged(window, false);
    else if (on === true && detachMediaWindow(window)) mediaWindows.setStaged(window, true);
  },
  openMediaManager(window, destination) {
    if (mediaWindows.isCompact(window)) showManagerOf(window, pathOf(window, destination));
  },
  completeMediaCurtain: ({ webContents }, id) => handlePageAnswer(webContents, `${id} curtain`),
  completeMediaTransition: ({ webContents }, id, phase, reducedMotion) =>
    handlePageAnswer(webContents, `${id} ${phase}`, { reducedMotion: reducedMotion === true }),
  setMediaWidgetVisible(window, visible, layout) {
    if (typeof visible === "boolean") mediaWindows.setVideo(window, visible, layout);
  },
};

/** Requests from the pages of managers. All other pages get `refused` as the answer. */
const REQUESTS: Partial<
  Record<MessageName, { refused: unknown; answer(window: BrowserWindow, ...sent: unknown[]): unknown }>
> = {
  readMediaOwnership: {
    refused: { blocked: true, source: null } satisfies MediaOwnershipState,
    answer: ({ webContents }) => mediaOwner.read(webContents),
  },
  readManagerMediaFolder: { refused: null, answer: ({ webContents }) => managerPlaces.readFolder(webContents) },
  confirmStartMediaQueue: {
    refused: false,
    answer: ({ webContents }, id) => confirmStartMediaQueue(webContents, id),
  },
  requestMediaTrack: {
    refused: false,
    answer({ webContents }, sent) {
      const source = readSource(sent);
      const owner = mediaOwner.current;
      if (!source || !owner || owner.page === webContents) return false;
      // In a hidden window, nobody could see the video or find its pause button.
      const isSeen = ownWindows().some((window) => window.webContents === owner.page && isOnScreen(window));
      if (!isSeen) mediaOwner.release(owner.page);
      if (!mediaOwner.blocked(webContents) || owner.scope !== source.scope) return false;
      sendToPage(owner.page, "onMediaTrackRequest", source);
      return true;
    },
  },
  closeMediaWindow: { refused: false, answer: (window) => mediaWindows.dismiss(window) },
  ...(IS_MAC && {
    takeMediaKeyTip: { refused: null, answer: takeMediaKeyTip },
    openMediaKeySettings: { refused: undefined, answer: openMediaKeySettings },
  }),
};

/** Returns the window of a message about a player, which can also be the empty one. */
function playerFromEvent(event: IpcMainEvent | IpcMainInvokeEvent): BrowserWindow | undefined {
  const window = windowFromEvent(event);
  return window === state.emptyPlayerWindow ? window : managerFromEvent(event);
}

/** Registers the handlers of these messages. */
export function registerMediaMessages(): void {
  for (const [name, take] of Object.entries(NOTICES)) {
    ipcMain.on(channelOf(name as MessageName), (event, ...sent: unknown[]) => {
      const window = managerFromEvent(event);
      if (window) take(window, ...sent);
    });
  }
  for (const [name, { answer, refused }] of Object.entries(REQUESTS)) {
    ipcMain.handle(channelOf(name as MessageName), (event, ...sent: unknown[]) => {
      const window = managerFromEvent(event);
      return window ? answer(window, ...sent) : refused;
    });
  }
  ipcMain.handle(channelOf("getAudioAnalysisSource"), (event) => {
    const window = managerFromEvent(event);
    if (!window) throw new Error("Audio analysis is unavailable for this document.");
    return grantAudioCapture(window.webContents);
  });
  ipcMain.on(channelOf("dragMediaWindow"), (event, phase: unknown) => {
    const window = playerFromEvent(event);
    if (window) mediaWindows.drag(window, phase);
  });
  ipcMain.handle(channelOf("setMediaMenuHeight"), (event, height: unknown) => {
    const window = playerFromEvent(event);
    return window !== undefined && mediaWindows.setMenuHeight(window, height);
  });
  ipcMain.on(channelOf("actEmptyPlayer"), (event, id: unknown, action: unknown, list: unknown) => {
    const window = windowFromEvent(event);
    if (window && window === state.emptyPlayerWindow) handleEmptyPlayerAction(id, action, list);
  });
}
