/** The media sessions of this page: which one plays, and what waits for the session of the next track. */
import type { MediaSession } from "./media-session.ts";
import type { TrackHandover } from "./track-change.ts";

export const pageSessions = {
  /** Plays, drives the system's controls and reports. */
  current: null as MediaSession | null,
  live: new Set<MediaSession>(),
  handover: null as TrackHandover | null,
};
