/** The sessions of the media player. Loaded when something is first played; rows use them as `SessionsForRows`. */
import { listHooks } from "../../../lists/index.ts";
import { account } from "../../../server/state/index.ts";
import type { SessionsForRows } from "../../types/index.ts";
import { playbackRootFor, providerControlKind } from "../queue/index.ts";
import { attachPlaybackTransport, currentAccountGuard, sendPlaybackRequest } from "../state/index.ts";
import { handleMediaSurfaceKey } from "../surface/index.ts";
import { MediaSession } from "./media-session.ts";
import { pageSessions } from "./page-sessions.ts";
import { startQueueItem } from "./start-queue.ts";

export {
  detachedQueue,
  type EmptyQueueControls,
  type MediaHostContext,
  resumePlaybackInPage,
  startDetachedQueue,
} from "./detached-queue.ts";

let isConnected = false;

/** Connects the player with the server and the keyboard, and returns what rows need. */
export function installMediaSessions(): SessionsForRows {
  if (!isConnected) {
    isConnected = true;
    listHooks.handleMediaSurfaceKey = handleMediaSurfaceKey;
    attachPlaybackTransport({
      target: window,
      setInterval: (action, milliseconds) => setInterval(action, milliseconds),
      clearInterval: (timer) => clearInterval(timer),
      send: sendPlaybackRequest,
    });
  }
  return sessionsForRows;
}

const sessionsForRows: SessionsForRows = {
  createMediaSession: (match, ...rest) =>
    providerControlKind(match.provider) ? new MediaSession(match, ...rest) : null,
  findRunningSession(source, root) {
    const { handover, live } = pageSessions;
    const id = String(source.stack_id);
    const isExpected = handover?.inline && handover.id === id && handover.url === source.value;
    if (isExpected && handover.root === root && handover.view === currentAccountGuard()) return null;
    const isSame = ({ item }: MediaSession) => String(item.stack_id) === id && item.value === source.value;
    return (
      [...live].find((session) => session.pinned && session.root === root && session.valid && isSame(session)) ?? null
    );
  },
  hasLiveSession: () => pageSessions.live.size > 0,
  playbackRootFor: (viewRoot, source) => playbackRootFor(account.stack, viewRoot, source),
  startQueueItem,
};
