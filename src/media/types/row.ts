/**
 * A media row is where a bookmark's media are played. This file defines the interface between it and the media session.
 */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import type { WidgetConsentState } from "../../../shared/protocol/index.ts";
import type { EmbedLoadState, EmbedMatch, PlayerController, PlayerReport } from "./player.ts";

/** The bookmark that a row plays */
export type MediaItem = Pick<StackRecord, "stack_id" | "value"> & Partial<StackRecord>;

type QueueList = readonly { stack_id: number | string; value: string }[];

/** The queue with which a session starts */
export interface InitialQueue {
  item: MediaItem;
  shuffle: QueueList | null;
  results: QueueList | null;
  folderPinId?: string | null;
  button: "previous" | "play" | "next";
}

export interface MediaRowOptions {
  /** Without it, there is no queue and no session. */
  source?: MediaItem | null;
  /** The id of the folder at which the row's view starts, as text */
  root?: string | null;
  /** Continues with what the account was playing last. */
  resume?: { position: number; at: number } | null;
  /** Whether the row is invisible */
  background?: boolean;
  /** The player is only loaded when the session wants to play. */
  deferred?: boolean;
  autoplay?: boolean;
  /** Whether the view that has created the row still needs it */
  isCurrent?(): boolean;
  /** Awaited before the player shows another item. */
  beforeNavigate?(): unknown;
  /** Opens an item in the lists. */
  navigate?(item: StackRecord, isCurrent: () => boolean, play: boolean): unknown;
  /** An existing empty row to use */
  loadingRow?: HTMLElement | null;
  /** Called at the end of the media if there is no session. */
  onEnded?(consent: () => WidgetConsentState | null, isValid: () => boolean): unknown;
}

/** Options of a row that starts a queue. The consent has already been checked, so the row doesn't ask. */
export interface QueueStart {
  state: WidgetConsentState;
  /** The id of the folder that limits the queue, as text */
  root: string;
  initialQueue: InitialQueue | null;
}

/** A session's request to replace its track with another one */
export interface TrackRequest extends Pick<MediaRowOptions, "deferred" | "autoplay" | "beforeNavigate" | "navigate"> {
  /** The view's root, which must be the same as the row's */
  root: string;
  /** The folder that limits the queue, if it isn't the row's */
  selectionRoot?: string;
}

export interface MediaSessionOptions extends MediaRowOptions {
  source: MediaItem;
  /** The id of the folder that limits the queue, as text */
  root: string;
  viewRoot: string | null;
  initialQueue: InitialQueue | null;
  /** Builds the row of another item. Resolves with false if that isn't possible. */
  loadTrack(item: MediaItem, request: TrackRequest): Promise<boolean>;
}

/** The part of a media session that its row uses */
export interface RowSession {
  /** The element that contains the player */
  readonly host: HTMLElement;
  /** Whether the player starts automatically; by default, the row's options decide. */
  readonly autoplay?: boolean | undefined;
  readonly disposed: boolean;
  /** Whether the session keeps its player when the row is removed from the page */
  readonly retaining: boolean;
  readonly attached: boolean;
  attach(anchor: HTMLElement, options?: MediaRowOptions): void;
  prepare(): void;
  /** Call this when something on the page has changed. */
  onDetailsChange(): void;
  /**
   * Sets the function that starts loading the player. With `immediate`, pressing play calls it. If the player is
   * already loading, it then starts automatically.
   */
  setStartPlayback(start: (() => void) | null, immediate?: boolean): void;
  setController(controller: PlayerController | null): void;
  onWidgetState(state: EmbedLoadState): void;
  onState(report: PlayerReport): void;
  onEnded(): unknown;
  error(error: unknown): void;
  systemAction(action: "play" | "pause" | "toggle" | "next" | "previous"): void;
  toggleFullscreen(): void;
  /** Removes the player. If its details are open, they show it again, stopped. */
  endInRow(): void;
  dispose(kept?: boolean): void;
}

/** A row of a queue, for finding its item on the page */
export interface MediaRowEntry {
  readonly source: MediaItem;
  /** The id of the folder that limits the queue, as text */
  readonly root: string;
  /** Whether the page still shows the row's account and view */
  isCurrent(): boolean;
  dispose(): void;
  readonly session: RowSession | null;
  /** Where the item is shown; null for invisible rows */
  readonly details: { row: HTMLElement; options: MediaRowOptions } | null;
}

/** Adds the row for an address to an element. Resolves with undefined if there is no player for it. */
export type MountMediaRow = (
  parent: HTMLElement,
  address: string,
  options?: MediaRowOptions,
  queueStart?: QueueStart,
) => HTMLElement | null;

/** The part of the media player that rows use. Without it, each row plays separately, and there are no queues. */
export interface SessionsForRows {
  /**
   * `onDispose` receives whether the details may show the row again. Returns null for providers that can't be in a
   * queue.
   */
  createMediaSession(
    match: EmbedMatch,
    options: MediaSessionOptions,
    isCurrent: () => boolean,
    consent: () => WidgetConsentState | null,
    onDispose: (returns: boolean) => void,
  ): RowSession | null;
  /** The pinned session that is already showing this item, unless a track change is waiting for its row */
  findRunningSession(source: MediaItem, root: string): RowSession | null;
  /** Whether the page has a session that hasn't been disposed */
  hasLiveSession(): boolean;
  /** The folder that limits the queue of an item, for a view with this root */
  playbackRootFor(viewRoot: string | null, source: MediaItem): string | null;
  /** Builds the row for an item of a queue; null if nothing can play there. */
  startQueueItem(
    item: MediaItem,
    request: TrackRequest,
    root: string,
    state: WidgetConsentState,
  ): HTMLElement | null | Promise<HTMLElement | null>;
}
