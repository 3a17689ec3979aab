/** What an account plays: the state that all its pages share, the words in it, and the procedure that keeps it. */
import { answers, type Flag } from "./answer.ts";
import { flag, oneOf, optional, text, whole } from "./fields.ts";
import { writes } from "./procedure.ts";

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

/** Texts and lists of media kinds as a filter: in its fixed order, each kind once. Null for anything else. */
export function parseProviderFilter(value: unknown): string[] | null {
  const entries: unknown = typeof value === "string" ? value.split(",") : value;
  if (!Array.isArray(entries)) return null;
  if (entries.length === 1 && entries[0] === NO_PROVIDER) return [NO_PROVIDER];
  return playbackProviderKinds.filter((kind) => entries.includes(kind));
}

/** Whether both are lists with the same entries in the same places. */
export function sameList(one: unknown, other: unknown): boolean {
  if (!Array.isArray(one) || !Array.isArray(other) || one.length !== other.length) return false;
  return one.every((entry, place) => entry === other[place]);
}

/** Posted in place of an empty filter, which a form couldn't tell from none. */
export const EVERY_PROVIDER = "all";

/**
 * What a page says of its player. "start" and "stop" always count, "report" unless another page plays. "prefs" has the order,
 * repeat and filter alone; so has "partial", by which somebody plays what can't be followed, and all others stop.
 */
export const playbackActions = ["prefs", "partial", "start", "report", "stop", "read"] as const;
export type PlaybackAction = (typeof playbackActions)[number];

export interface PlaybackAnswer {
  success?: Flag;
  /** The account's state after the request */
  mediaPlayback: PlaybackState | null;
  /** Another page plays: its state stays. */
  superseded?: true;
  /** What a start has taken the place of */
  previous?: PlaybackState | null;
}

export const media = {
  /** Keeps what the account plays. Whatever isn't posted stays as it was. */
  mediaPlayback: writes(
    ["owner"],
    {
      action: oneOf(playbackActions),
      /** Names the page. */
      owner: text(100),
      mode: optional(oneOf(playbackModes)),
      loop: optional(flag),
      /** With "," between them */
      providers: optional(text(300)),
      stack_id: optional(whole),
      root: optional(whole),
      /** Seconds, with a fraction */
      position: optional(text(30)),
      playing: optional(flag),
    },
    answers<PlaybackAnswer>(),
    { readsWith: "action" },
  ),
};
