/**
 * Answers what pages say and ask about media through the bridge. Their notices about a player find nobody yet; their
 * requests get the answer that a page without one gets.
 */
import { ipcMain } from "electron";
import { channelOf, type MediaOwnershipState, type MessageName } from "../../shared/desktop/index.ts";
import { IS_MAC } from "../core/index.ts";
import { mediaOwner, openMediaKeySettings, takeMediaKeyTip } from "../media/index.ts";
import { detachMediaWindow, reattachMediaWindow, showMainWindow } from "../overlay/index.ts";
import { managerFromEvent } from "../pages/index.ts";
import { state } from "../state.ts";
import { showWindowedMainWindow } from "../windows/index.ts";

function refuse(reason: string): () => never {
  return () => {
    throw new Error(reason);
  };
}

const ANSWERS_WITHOUT_PLAYER: Partial<Record<MessageName, () => unknown>> = {
  readManagerMediaFolder: () => null,
  confirmStartMediaQueue: () => false,
  requestMediaTrack: () => false,
  closeMediaWindow: () => false,
  setMediaMenuHeight: () => false,
  sharedWidgetScrollable: () => null,
  getAudioAnalysisSource: refuse("Audio analysis is unavailable for this document."),
  createSharedWidget: refuse("Invalid shared widget request."),
};

/** Registers the answers. Only a manager's page is heard. */
export function registerMediaMessages(): void {
  for (const [name, answer] of Object.entries(ANSWERS_WITHOUT_PLAYER)) {
    ipcMain.handle(channelOf(name as MessageName), answer);
  }
  ipcMain.handle(channelOf("readMediaOwnership"), (event): MediaOwnershipState => {
    return { blocked: !managerFromEvent(event) || mediaOwner.blocked(event.sender), source: null };
  });
  ipcMain.on(channelOf("detachMediaWindow"), (event, reveal) => {
    const window = managerFromEvent(event);
    if (window && !mediaOwner.blocked(event.sender)) detachMediaWindow(window, reveal === true);
  });
  ipcMain.on(channelOf("restoreMediaWindow"), (event) => {
    const window = managerFromEvent(event);
    if (!window || reattachMediaWindow(window)) return;
    if (window === state.mainWindow) showMainWindow();
    else showWindowedMainWindow();
  });
  if (!IS_MAC) return;
  ipcMain.handle(channelOf("takeMediaKeyTip"), (event) => (managerFromEvent(event) ? takeMediaKeyTip() : null));
  ipcMain.handle(channelOf("openMediaKeySettings"), (event) => {
    if (managerFromEvent(event)) return openMediaKeySettings();
  });
}
