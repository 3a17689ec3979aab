/** What an account is playing: the state that all its pages share, and the procedure that saves it. */
import { answers, type Flag } from "./answer.ts";
import { flag, oneOf, optional, text, whole } from "./fields.ts";
import { writes } from "./procedure.ts";

/**
 * The playback orders of a queue. The first five continue with the next item, "off" plays one item once, and
 * "repeatTrack" repeats it.
 */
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

/** The providers whose media the player can queue, in the order that is used in every filter */
export const playbackProviderKinds = [
  "youtube",
  "soundcloud",
  "directVideo",
  "hlsVideo",
  "dashVideo",
  "vimeo",
  "spotify",
  "twitch",
  "streamable",
  "tiktok",
  "loom",
  "appleMusic",
  "applePodcasts",
] as const;

/** The only entry of a filter that excludes everything */
export const NO_PROVIDER = "none";

/** Ids are texts of digits. */
export interface PlaybackState {
  /** The page that has created the state */
  owner: string;
  /** The item that is playing. The following three are null without it. */
  stackId: string | null;
  /** The folder to which the queue is limited */
  root: string | null;
  /** The item's folder and place, so that the queue can continue even after it was deleted */
  parent: string | null;
  order: number | null;
  mode: PlaybackMode;
  /** Seconds */
  position: number;
  playing: boolean;
  /** Whether the queue starts again at its end */
  loop: boolean;
  /** The providers whose media may be played. An empty list allows all. */
  providers: readonly string[] | null;
  /** Set by the server. The latest state wins. */
  at: number;
}

/**
 * Converts a text or a list of providers to a filter, in the fixed order and without duplicates. Returns null for other
 * values.
 */
export function parseProviderFilter(value: unknown): string[] | null {
  const entries: unknown = typeof value === "string" ? value.split(",") : value;
  if (!Array.isArray(entries)) return null;
  if (entries.length === 1 && entries[0] === NO_PROVIDER) return [NO_PROVIDER];
  return playbackProviderKinds.filter((kind) => entries.includes(kind));
}

/** Whether both are lists with the same entries in the same order */
export function sameList(one: unknown, other: unknown): boolean {
  if (!Array.isArray(one) || !Array.isArray(other) || one.length !== other.length) return false;
  return one.every((entry, place) => entry === other[place]);
}

/** Sent instead of an empty filter, which a form can't distinguish from a missing one */
export const EVERY_PROVIDER = "all";

/**
 * What a page reports about its player. "start" and "stop" are always applied, "report" only if no other page is
 * playing. "prefs" only contains the order, repeat and the filter. So does "partial", which reports that the user plays
 * something whose progress can't be followed, so that all other pages stop.
 */
const playbackActions = ["prefs", "partial", "start", "report", "stop", "read"] as const;
export type PlaybackAction = (typeof playbackActions)[number];

export interface PlaybackAnswer {
  success?: Flag;
  /** The account's state after the request */
  mediaPlayback: PlaybackState | null;
  /** Another page is playing, so its state was kept */
  superseded?: true;
  /** The state that "start" has replaced */
  previous?: PlaybackState | null;
}

export const media = {
  /** Saves what the account is playing. Fields that aren't posted don't change. */
  mediaPlayback: writes(
    ["owner"],
    {
      action: oneOf(playbackActions),
      /** Identifies the page */
      owner: text(100),
      mode: optional(oneOf(playbackModes)),
      loop: optional(flag),
      /** Separated by commas */
      providers: optional(text(300)),
      stack_id: optional(whole),
      root: optional(whole),
      /** Seconds, with fractions */
      position: optional(text(30)),
      playing: optional(flag),
    },
    answers<PlaybackAnswer>(),
    { readsWith: "action" },
  ),
};
