/**
 * Where the media row and the media session find each other: the row stands above the session, and both are loaded only when
 * something plays.
 */
import type { MediaRowEntry, MountMediaRow, SessionsForRows } from "../types/index.ts";

export interface MediaRowHooks {
  /** Loads the row, with everything that it needs to play. */
  loadMediaRow?(): Promise<{ mountMediaRow: MountMediaRow }>;
  /** Loads the media player. Without it rows play on their own, and have no bar below their player. */
  loadSessions?(): Promise<SessionsForRows>;
  /** What `loadSessions` has brought; every row is built after it. */
  sessions?: SessionsForRows;
}

export const mediaRowHooks: MediaRowHooks = {};

/** The page's rows that belong to a queue. */
export const mediaRowEntries = new Set<MediaRowEntry>();
