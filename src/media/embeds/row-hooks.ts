/**
 * Connects the media row with the media session. The row is above the session in the order of folders, and both are
 * only loaded when something plays.
 */
import type { MediaRowEntry, MountMediaRow, SessionsForRows } from "../types/index.ts";

export interface MediaRowHooks {
  /** Loads the row with everything it needs to play. */
  loadMediaRow?(): Promise<{ mountMediaRow: MountMediaRow }>;
  /** Loads the media player. Without it, rows play independently and have no bar below their player. */
  loadSessions?(): Promise<SessionsForRows>;
  /** The result of `loadSessions`. Rows are only built after it is set. */
  sessions?: SessionsForRows;
}

export const mediaRowHooks: MediaRowHooks = {};

/** The rows of the page that belong to a queue */
export const mediaRowEntries = new Set<MediaRowEntry>();
