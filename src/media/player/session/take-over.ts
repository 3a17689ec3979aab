/**
 * Replaces the session in the foreground by another one. The player stays where it is. The session of the next track
 * also continues the queue, with the same modes.
 */
import { readPlaybackPreferences } from "../state/index.ts";
import type { MediaSession } from "./media-session.ts";
import { pageSessions } from "./page-sessions.ts";
import type { SessionQueue } from "./session-queue.ts";
import type { TrackHandover } from "./track-change.ts";

/** What the session of the next track still needs when it comes to the foreground */
export type Inheritance = Pick<TrackHandover, "inline" | "modes">;

/** What the previous track's session has left for this one; null if there is none, or if it is for another session */
export function findHandover({ item, options, root, view }: MediaSession): TrackHandover | null {
  const { handover } = pageSessions;
  const { autoplay, resume } = options;
  if (!handover || resume || handover.view !== view || handover.root !== root) return null;
  if (handover.id !== String(item.stack_id) || handover.url !== item.value) return null;
  return handover.inline || autoplay === true || !handover.play ? handover : null;
}

export function continueQueue(queue: SessionQueue, handover: TrackHandover): void {
  const { direction, failed, folderPin, history, modes, searchShuffle, shuffle } = handover;
  const { loop, mode, providers } = modes;
  Object.assign(queue, { loop, mode, providers, direction, failed, history, shuffle, searchShuffle, pin: folderPin });
}

function isFilm({ layout }: MediaSession): boolean {
  return layout.shape === "video";
}

/** Brings a session to the foreground, and ends the one that was there. */
export function takeOver(session: MediaSession, inherited: Inheritance | null): void {
  const { current: before, live } = pageSessions;
  const { handedOver, options, queue } = session;
  const { initialQueue, background } = options;
  const { chosen, pin } = queue;
  if (!handedOver) {
    const { loop, mode, providers } = readPlaybackPreferences(window, session.account);
    if (!chosen.has("mode")) {
      if (mode) queue.setMode(mode);
      queue.loop = loop;
    }
    if (!chosen.has("providers")) queue.setProviders(providers);
  }
  const isPinned = !inherited?.inline && (before?.pinned === true || inherited?.modes.pinned === true);
  // The details still show the previous film, so the picture of the next one needs a place of its own.
  const wasWatched = before?.attached === true && !before.compact && isFilm(before) && isFilm(session);
  const wantsFloat =
    (background && wasWatched) ||
    (before?.wantsFloating ?? inherited?.modes.floating ?? (initialQueue ? session.partial : false));
  if (before) {
    session.compact ||= before.compact;
    session.staged = before.staged;
    const isSameQueue = before.root === session.root && before.account === session.account;
    if (!handedOver && !chosen.has("pin") && !initialQueue && isSameQueue && !pin) queue.pin = before.queue.pin;
  }
  for (const other of live) if (other !== session && other !== before && other.resumable) other.dispose(true);
  const keepsKeys = before?.hardwareOwnerId === session.hardwareOwnerId && (isPinned || background === true);
  before?.dispose(true, keepsKeys);
  pageSessions.current = session;
  if (session.staged) session.stage?.set(true);
  if (isPinned || background) {
    session.pinned = true;
    session.wantsFloating = wantsFloat;
  }
  session.playback.player?.retain?.();
}
