/** A media row, the place in which one bookmark's media play, and what it and the media session know of each other. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import type { WidgetConsentState } from "../../../shared/protocol/index.ts";
import type { EmbedLoadState, EmbedMatch, PlayerController, PlayerReport } from "./player.ts";

/** The bookmark that a row plays. */
export type MediaItem = Pick<StackRecord, "stack_id" | "value"> & Partial<StackRecord>;

type QueueList = readonly { stack_id: number | string; value: string }[];

/** The queue with which a session begins. */
export interface InitialQueue {
  item: MediaItem;
  shuffle: QueueList | null;
  results: QueueList | null;
  folderPinId?: string | null;
  button: "previous" | "play" | "next";
}

export interface MediaRowOptions {
  /** Without it there is no queue, and no session. */
  source?: MediaItem | null;
  /** The folder at which the view of the row begins, as digits */
  root?: string | null;
  /** Goes on with what the account played last. */
  resume?: { position: number; at: number } | null;
  /** Nobody sees the row. */
  background?: boolean;
  /** The player comes when the session wants to play. */
  deferred?: boolean;
  autoplay?: boolean;
  /** Whether the view that has made the row still wants it */
  isCurrent?(): boolean;
  /** Awaited before the player shows another item */
  beforeNavigate?(): unknown;
  /** Opens an item in the lists. */
  navigate?(item: StackRecord, isCurrent: () => boolean, play: boolean): unknown;
  /** An empty row that already stands in its place */
  loadingRow?: HTMLElement | null;
  /** Called at the end of the media where there is no session */
  onEnded?(consent: () => WidgetConsentState | null, isValid: () => boolean): unknown;
}

/** What a row gets that begins a queue: the consent was read for that, and no question follows. */
export interface QueueStart {
  state: WidgetConsentState;
  /** The folder that bounds the queue, as digits */
  root: string;
  initialQueue: InitialQueue | null;
}

/** How a session asks for another track in its place. */
export interface TrackRequest extends Pick<MediaRowOptions, "deferred" | "autoplay" | "beforeNavigate" | "navigate"> {
  /** The view's root, which has to be the row's own */
  root: string;
  /** The folder that bounds the queue, where that isn't the row's */
  selectionRoot?: string;
}

export interface MediaSessionOptions extends MediaRowOptions {
  source: MediaItem;
  /** The folder that bounds the queue, as digits */
  root: string;
  viewRoot: string | null;
  initialQueue: InitialQueue | null;
  /** Builds the row of another item; false when that can't be. */
  loadTrack(item: MediaItem, request: TrackRequest): Promise<boolean>;
}

/** What a row asks of its media session. */
export interface RowSession {
  /** Holds the player. */
  readonly host: HTMLElement;
  /** Whether the player begins by itself; without it the row's options say so. */
  readonly autoplay?: boolean | undefined;
  readonly disposed: boolean;
  /** Keeps its player when the row leaves the page. */
  readonly retaining: boolean;
  readonly attached: boolean;
  attach(anchor: HTMLElement, options?: MediaRowOptions): void;
  prepare(): void;
  /** Something on the page has changed. */
  onDetailsChange(): void;
  /** The row's way to its player. With `immediate`, play works before there is one; when it is on its way, that it begins by itself. */
  setStartPlayback(start: (() => void) | null, immediate?: boolean): void;
  setController(controller: PlayerController | null): void;
  onWidgetState(state: EmbedLoadState): void;
  onState(report: PlayerReport): void;
  onEnded(): unknown;
  error(error: unknown): void;
  systemAction(action: "play" | "pause" | "toggle" | "next" | "previous"): void;
  toggleFullscreen(): void;
  /** Ends its player for whoever doesn't see its details; there it rests. */
  endInRow(): void;
  dispose(kept?: boolean): void;
}

/** A row of a queue, for those who look for its item on the page. */
export interface MediaRowEntry {
  readonly source: MediaItem;
  /** The folder that bounds the queue, as digits */
  readonly root: string;
  /** Whether its account and view are still the page's */
  isCurrent(): boolean;
  dispose(): void;
  readonly session: RowSession | null;
  /** What shows the item; null for rows that nobody sees */
  readonly details: { row: HTMLElement; options: MediaRowOptions } | null;
}

/** Puts the row of an address into an element; nothing where there is no player for it. */
export type MountMediaRow = (
  parent: HTMLElement,
  address: string,
  options?: MediaRowOptions,
  queueStart?: QueueStart,
) => HTMLElement | null;

/** What rows ask of the media player. Without it, each row plays on its own, and what begins a queue finds none. */
export interface SessionsForRows {
  /** `onDispose` hears whether its details may show it again. Nothing for a provider that can't be in a queue. */
  createMediaSession(
    match: EmbedMatch,
    options: MediaSessionOptions,
    isCurrent: () => boolean,
    consent: () => WidgetConsentState | null,
    onDispose: (returns: boolean) => void,
  ): RowSession | null;
  /** The pinned session that shows this very item already, unless a track change waits for its row */
  findRunningSession(source: MediaItem, root: string): RowSession | null;
  /** Whether the page has a session that isn't disposed */
  hasLiveSession(): boolean;
  /** The folder that bounds the queue of an item, seen from a view's root */
  playbackRootFor(viewRoot: string | null, source: MediaItem): string | null;
  /** Builds the row of a queue's item; null when nothing can play there. */
  startQueueItem(
    item: MediaItem,
    request: TrackRequest,
    root: string,
    state: WidgetConsentState,
  ): HTMLElement | null | Promise<HTMLElement | null>;
}
