/** The interface between the parts of the media player: how a player is described, built, controlled and sized */

/** Controls any player. Check `restart` and `seek` before each use, because they depend on the loaded media. */
export interface PlayerController {
  /** Rejects if the browser refuses to start. */
  play(): unknown;
  pause(): unknown;
  /** In seconds */
  readonly position: number;
  restart?(): unknown;
  seek?(seconds: number): unknown;
  /** Only for hosted players: keeps the player loaded. */
  retain?(): void;
}

/** The author of what plays. Both addresses are safe to open. */
export interface MediaAttribution {
  title: string;
  creator: string;
  url: string;
  creatorUrl?: string | null;
}

/** What a player reports about itself. Contains only changed values. */
export interface PlayerReport {
  playing?: boolean;
  /** The browser or the service refuses to start without a click. */
  blocked?: boolean;
  attribution?: MediaAttribution | null;
}

/** The look of the placeholder while a player is loading */
export type SkeletonShape = "video" | "post" | "audio" | "audio-list" | "board";

/**
 * The size of a player, wherever it is shown: in its row, on the stage, or in its own window. All lengths are in
 * pixels.
 */
export interface EmbedSkeleton {
  shape: SkeletonShape;
  /** If set, the height doesn't depend on the width. */
  height?: number;
  /** Width and height, such as "16/9" */
  ratio?: string;
  minHeight?: number;
  maxHeight?: number;
  maxWidth?: number;
}

/** The size that a media session requests for the stage and the desktop's window */
export interface WidgetLayout extends EmbedSkeleton {
  minWidth?: number;
}

/** The messages by which a provider's frame reports that it is ready, and its height */
export interface ReadinessRules {
  /** Messages from other origins are ignored. */
  origin: string;
  ready?(message: Record<string, unknown>): boolean;
  height?(message: Record<string, unknown>): number | null;
  /** A valid height also means that the frame is ready. */
  readyOnResize?: boolean;
}

export interface EmbedBuildOptions {
  autoplay?: boolean;
  /** Returns false once this player is no longer needed. */
  isCurrent?(): boolean;
  /** Receives null when the player can no longer be controlled. */
  onController?(controller: PlayerController | null): void;
  onReady?(): void;
  onState?(report: PlayerReport): void;
  onEnded?(): void;
  /** Only for hosted players: the user has used the system's media controls or the player's full-screen button. */
  systemTransport?(action: "play" | "pause" | "toggle" | "next" | "previous"): void;
  onFullscreenRequest?(): void;
}

/** A player. The code that created it adds the element to the page, calls `mount` once, and `destroy` at the end. */
export interface EmbedHandle {
  element: HTMLElement;
  mount?(): void;
  destroy?(): void;
  /** The player reports when it is ready. Loading its frame isn't enough. */
  managesReadiness?: boolean;
}

/** Values for a frame's attributes `sandbox` and `allow` */
export interface FrameRights {
  sandbox?: readonly string[];
  allow?: readonly string[];
}

/** Everything about a provider that doesn't need its player's code */
export interface EmbedProviderDefinition {
  /** "" if the key is the name. It may contain a marker, so use `providerName` to read it. */
  name: string;
  /** The first group is the provider's id for the media. */
  patterns: readonly RegExp[];
  skeleton(id: string): EmbedSkeleton;
  getThumbnail?(id: string): string | null;
  readiness?: ReadinessRules;
  supports?(id: string): boolean;
  /** Its player reports with `onReady` when it is ready. */
  playerReadiness?: boolean;
  /** Permissions for its frame in addition to those of every frame */
  frameRights?: FrameRights;
  nativeOverlay?(): boolean;
  /** Loads the code that builds players, on first use. */
  load(): Promise<{ build: EmbedBuilder }>;
}

export type EmbedBuilder = (id: string, options: EmbedBuildOptions) => EmbedHandle | null | Promise<EmbedHandle | null>;

export interface EmbedProvider extends Omit<EmbedProviderDefinition, "load"> {
  /** Resolves with null once `isCurrent` returns false. */
  build(id: string, options?: EmbedBuildOptions): Promise<EmbedHandle | null>;
}

/** The player for an address */
export interface EmbedMatch {
  /** The provider's key */
  provider: string;
  id: string;
  config: EmbedProvider;
}

/** The state of a player in its row */
export type EmbedLoadState = "loading" | "loaded" | "ready" | "unverified" | "error";
