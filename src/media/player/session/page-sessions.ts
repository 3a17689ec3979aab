/** The media sessions of this page: which one is playing, and what is waiting for the session of the next track */
import type { MediaSession } from "./media-session.ts";
import type { TrackHandover } from "./track-change.ts";

export const pageSessions = {
  /** The session that plays, uses the system's controls and reports to the server */
  current: null as MediaSession | null,
  live: new Set<MediaSession>(),
  handover: null as TrackHandover | null,
};
