/** Plays videos, audio files and streams where they were saved. */
import type { SettingsParts } from "../core/ui/index.ts";
import { detailsHooks } from "../details/form/index.ts";
import { wholeTreeDecrypted } from "../encryption/index.ts";
import { navigateToItem } from "../lists/index.ts";
import { followOpenDetails, followWidgetConsent, mediaRowHooks, mountDetailsRow } from "./embeds/index.ts";
import { serveEmptyPlayer } from "./empty-player-queue.ts";
import { currentAccountGuard, followRemotePlayback } from "./player/state/index.ts";
import { followStoredPlayback } from "./resume-playback.ts";

/** Starts with a visit of the manager page. Players are loaded when the first one is opened. */
export function startMedia(visit: AbortSignal): void {
  mediaRowHooks.loadSessions = async () => (await import("./player/session/index.ts")).installMediaSessions();
  mediaRowHooks.loadMediaRow = async () => {
    const [row, sessions] = await Promise.all([import("./row/index.ts"), mediaRowHooks.loadSessions?.()]);
    if (sessions) mediaRowHooks.sessions = sessions;
    return row;
  };
  detailsHooks.mountMediaWidget = (anchor, address, options) =>
    mountDetailsRow(anchor, address, { ...options, navigate: navigateToItem });
  followWidgetConsent(visit);
  followOpenDetails(visit);
  followRemotePlayback(visit);
}

/**
 * Call this when the lists are there. Restores what the account was playing, and answers the desktop's empty player.
 */
export async function followPlayback(visit: AbortSignal): Promise<void> {
  await wholeTreeDecrypted();
  const view = visit.aborted ? null : currentAccountGuard();
  if (!view) return;
  followStoredPlayback(view, visit);
  serveEmptyPlayer(view, visit);
}

/** The line for players in the settings */
export async function mediaSettings(): Promise<SettingsParts> {
  const { mediaEmbedsRow } = await import("./embeds/settings-row.ts");
  return { rows: [mediaEmbedsRow] };
}
