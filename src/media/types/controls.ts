/** The interface between a controls bar and its owner, which is a session or the empty player */
import type { PlaybackMode } from "../../../shared/protocol/index.ts";
import type { FolderLocationSelectorOptions } from "../../folders/location-selector/index.ts";
import type { MediaAttribution } from "./player.ts";
import type { StageVisualMode } from "./visualizers.ts";

export interface DeletableTrack {
  /** The id of the item, as text */
  id: string;
  url: string;
  title: string;
}

/** The folder in which an order through a tree starts */
export interface FolderPin {
  id: string;
  path: string;
}

export interface SearchPlayback {
  continuous: boolean;
  shuffle: boolean;
  loop: boolean;
}

/**
 * The values that the main menu sends: an order, or a group of orders, which stands for the last one used for trees or
 * for single folders.
 */
export type PlaybackModeChoice = PlaybackMode | "folders" | "thisFolder";

/** A track as the credit line describes it */
export interface UpcomingTrack {
  id: string;
  title: string;
  url: string;
  provider: string;
  providerName: string;
  attribution: MediaAttribution | null;
  /** Whether it starts automatically */
  play: boolean;
}

export interface MediaControlsState {
  pinned: boolean;
  /** Whether the video is in the floating panel */
  floating: boolean;
  /** Whether the player is the desktop's small window */
  compact: boolean;
  playing: boolean;
  /** The requested state, until the player has reached it */
  playRequested?: boolean;
  /** The browser has refused to start playing. */
  blocked?: boolean;
  changing: "previous" | "play" | "next" | null;
  /** The player can't be controlled, so the user has to press play in it. */
  partial: boolean;
  activated: boolean;
  requiredVideo: boolean;
  /** Whether the player has no video to show */
  sound?: boolean;
  staged: boolean;
  stageVisualAvailable: boolean;
  stageVisual: StageVisualMode;
  /** Whether the current frame can become the item's icon */
  frameIcon: boolean;
  /** The brightness of the current surface; null without a video */
  brightness: number | null;
  brightnessMode: string | null;
  deletableTrack: DeletableTrack | null;
  tag: string | null;
  tagged: boolean;
  tagDisabled: boolean;
  playbackMode: PlaybackMode;
  providers: readonly string[];
  loop: boolean;
  folderPin: FolderPin | null;
  searchPlayback: SearchPlayback | null;
  message?: string;
  /** The folder of the current track, which determines the color of the visualizer */
  folderId?: string | null;
  /** Title, address, provider and author of the current or upcoming track */
  mediaTitle: string;
  mediaUrl: string;
  provider: string;
  providerName: string;
  attribution: MediaAttribution | null;
  /** Shown instead of the current track while the track changes */
  upcoming: UpcomingTrack | null;
  /** For the empty player only: whether there is anything to play, and whether there are providers to choose from */
  canPlay?: boolean;
  choices?: readonly ProviderChoice[];
}

/** The folders in which an order through a tree can start */
export interface PlaybackFolders extends Pick<FolderLocationSelectorOptions, "previewFor"> {
  /** The current folders. The first has the id 0 and stands for all of them. */
  getLocations(): FolderLocationSelectorOptions["locations"];
  /** The folder that is open in the lists */
  openId: Promise<string | null> | string | null;
}

export interface ProviderChoice {
  value: string;
  label: string;
}

/**
 * Each action may return a promise. All failures are passed to `error`. If an optional action is missing, its button is
 * too.
 */
export interface MediaControlsActions {
  previous(event: Event): unknown;
  play(event: Event): unknown;
  next(event: Event): unknown;
  closeControls(): unknown;
  closeWindow(): unknown;
  pin(): unknown;
  video(): unknown;
  location(): unknown;
  detach?(): unknown;
  fullscreen?(): unknown;
  stageVisualizer?(): unknown;
  stageVisualizerFull?(): unknown;
  frameIcon?(): unknown;
  /** `commit` is false while the slider is still being moved. */
  brightness?(value: number, commit: boolean): unknown;
  deleteTrack(track: DeletableTrack): unknown;
  seek?(seconds: number): unknown;
  playbackMode(mode: PlaybackModeChoice): unknown;
  providers?(filter: readonly string[]): unknown;
  providerChoices?(): readonly ProviderChoice[];
  /** Turns repeating on or off. */
  loop(): unknown;
  /** Turns one of the search options on or off. */
  searchOption(option: keyof SearchPlayback): unknown;
  playbackFolders(): PlaybackFolders;
  /** Null for all folders */
  pinFolder(folderId: string | null): unknown;
  chooseTag(tag: string): unknown;
  searchTag(tag: string): unknown;
  toggleTag(): unknown;
  openManager(): unknown;
  drag(phase: "start" | "move" | "end", event: PointerEvent): unknown;
  resetDrag(): unknown;
  error(error: unknown): void;
  empty?: false;
}

/** The actions of the player before there is anything to play. All other buttons are visible but disabled. */
export interface EmptyPlayerActions
  extends Pick<MediaControlsActions, "previous" | "play" | "next" | "closeWindow" | "openManager" | "error">,
    Required<Pick<MediaControlsActions, "providers" | "providerChoices">>,
    Partial<Pick<MediaControlsActions, "drag" | "resetDrag">> {
  empty: true;
}
