/** What an account plays: the state that all its pages share, and the words in it. */

/** The orders in which a queue may play. The first five play on; "off" plays one item once, "repeatTrack" again and again. */
export const playbackModes = [
  "folder",
  "folderShuffle",
  "recursive",
  "randomFolders",
  "shuffle",
  "off",
  "repeatTrack",
] as const;
export type PlaybackMode = (typeof playbackModes)[number];

/** Whose media the player can queue, in the order that every filter keeps. */
export const playbackProviderKinds = [
  ...["youtube", "soundcloud", "directVideo", "hlsVideo", "dashVideo", "vimeo", "spotify", "twitch", "streamable"],
  ...["tiktok", "loom", "appleMusic", "applePodcasts"],
] as const;

/** The only entry of a filter that lets nothing play. */
export const NO_PROVIDER = "none";

/** Ids are texts of digits. */
export interface PlaybackState {
  /** The page that made the state */
  owner: string;
  /** What plays; the next three are null without it. */
  stackId: string | null;
  /** The folder that bounds the queue */
  root: string | null;
  /** Where the item lay, and at which place, so that a queue can go on after it is gone */
  parent: string | null;
  order: number | null;
  mode: PlaybackMode;
  /** Seconds */
  position: number;
  playing: boolean;
  /** Whether the queue begins anew at its end */
  loop: boolean;
  /** Whose media may play; all with an empty list */
  providers: readonly string[] | null;
  /** The server's stamp: the later state wins. */
  at: number;
}
