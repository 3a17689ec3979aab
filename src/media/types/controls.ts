/** What the owner of a controls bar gives it, and what the bar calls in return: the session's, or the empty player's. */
import type { PlaybackMode } from "../../../shared/protocol/index.ts";
import type { FolderLocationSelectorOptions } from "../../folders/location-selector/index.ts";
import type { MediaAttribution } from "./player.ts";
import type { StageVisualMode } from "./visualizers.ts";

export interface DeletableTrack {
  /** Of the item, in digits */
  id: string;
  url: string;
  title: string;
}

/** A tree order is bound to this folder. */
export interface FolderPin {
  id: string;
  path: string;
}

export interface SearchPlayback {
  continuous: boolean;
  shuffle: boolean;
  loop: boolean;
}

/** The words that the main menu sends beside those of the orders: the last one of a tree, the last one of a folder. */
export type PlaybackModeChoice = PlaybackMode | "folders" | "thisFolder";

/** A track as the credit line names it. */
export interface UpcomingTrack {
  id: string;
  title: string;
  url: string;
  provider: string;
  providerName: string;
  attribution: MediaAttribution | null;
  /** Whether it begins by itself */
  play: boolean;
}

export interface MediaControlsState {
  pinned: boolean;
  /** The video stands in the floating panel. */
  floating: boolean;
  /** The player is the small window of the desktop. */
  compact: boolean;
  playing: boolean;
  /** What was asked for last, until it is so */
  playRequested?: boolean;
  /** The platform refused to begin. */
  blocked?: boolean;
  changing: "previous" | "play" | "next" | null;
  /** The player can't be driven: people press play in it. */
  partial: boolean;
  activated: boolean;
  requiredVideo: boolean;
  /** Its player has no film to show. */
  sound?: boolean;
  staged: boolean;
  stageVisualAvailable: boolean;
  stageVisual: StageVisualMode;
  /** The picture that shows can become the item's icon. */
  frameIcon: boolean;
  /** Of the surface that shows; null without a video */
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
  /** The folder of what plays: the visualizer has its colour. */
  folderId?: string | null;
  /** Title, address, provider and credit of what plays, or of the track that comes */
  mediaTitle: string;
  mediaUrl: string;
  provider: string;
  providerName: string;
  attribution: MediaAttribution | null;
  /** Shown in place of the present track while a change runs */
  upcoming: UpcomingTrack | null;
  /** The empty player's own: whether a queue could begin, and whether there are providers to choose from */
  canPlay?: boolean;
  choices?: readonly ProviderChoice[];
}

/** The folders in which a tree order may begin. */
export interface PlaybackFolders extends Pick<FolderLocationSelectorOptions, "previewFor"> {
  /** Those of this moment; the first has the id 0 and stands for all. */
  getLocations(): FolderLocationSelectorOptions["locations"];
  /** The folder that is open in the lists */
  openId: Promise<string | null> | string | null;
}

export interface ProviderChoice {
  value: string;
  label: string;
}

/** Each may answer with a promise; whatever fails ends in `error`. A missing optional one takes its button away. */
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
  /** `commit` is false while a hand still moves. */
  brightness?(value: number, commit: boolean): unknown;
  deleteTrack(track: DeletableTrack): unknown;
  seek?(seconds: number): unknown;
  playbackMode(mode: PlaybackModeChoice): unknown;
  providers?(filter: readonly string[]): unknown;
  providerChoices?(): readonly ProviderChoice[];
  /** Turns repeating on or off. */
  loop(): unknown;
  /** Turns one of them on or off. */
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

/** What the player calls before there is anything to play: its other buttons are there, and switched off. */
export interface EmptyPlayerActions
  extends Pick<MediaControlsActions, "previous" | "play" | "next" | "closeWindow" | "openManager" | "error">,
    Required<Pick<MediaControlsActions, "providers" | "providerChoices">>,
    Partial<Pick<MediaControlsActions, "drag" | "resetDrag">> {
  empty: true;
}
