/** What the parts of the media player know of each other's players: how one is described, built, driven and sized. */

/** Drives any player. Its owner asks each time whether `restart` and `seek` are there: they come and go with what is loaded. */
export interface PlayerController {
  /** Fails where the platform refuses to begin. */
  play(): unknown;
  pause(): unknown;
  /** Seconds */
  readonly position: number;
  restart?(): unknown;
  seek?(seconds: number): unknown;
  /** Hosted players alone: keeps the player loaded. */
  retain?(): void;
}

/** Who made what plays. Both addresses are safe to open. */
export interface MediaAttribution {
  title: string;
  creator: string;
  url: string;
  creatorUrl?: string | null;
}

/** What a player reports of itself; only what has changed. */
export interface PlayerReport {
  playing?: boolean;
  /** The platform or the service refused to begin without a click. */
  blocked?: boolean;
  attribution?: MediaAttribution | null;
}

/** How the place of a player looks before the player is there. */
export type SkeletonShape = "video" | "post" | "audio" | "audio-list" | "board";

/** The size of a player, wherever it stands: in its row, on the stage, in a window of its own. All in pixels. */
export interface EmbedSkeleton {
  shape: SkeletonShape;
  /** With it, the height doesn't follow the width. */
  height?: number;
  /** Width and height, such as "16/9" */
  ratio?: string;
  minHeight?: number;
  maxHeight?: number;
  maxWidth?: number;
}

/** The size that a media session asks of the stage and of the desktop's window. */
export interface WidgetLayout extends EmbedSkeleton {
  minWidth?: number;
}

/** How a provider's frame tells that it is ready, and how tall it is. */
export interface ReadinessRules {
  /** Only messages from here count. */
  origin: string;
  ready?(message: Record<string, unknown>): boolean;
  height?(message: Record<string, unknown>): number | null;
  /** A usable height says as much as `ready`. */
  readyOnResize?: boolean;
}

export interface EmbedBuildOptions {
  autoplay?: boolean;
  /** False once nobody wants this player any more */
  isCurrent?(): boolean;
  /** Gets null when the player can't be driven any more. */
  onController?(controller: PlayerController | null): void;
  onReady?(): void;
  onState?(report: PlayerReport): void;
  onEnded?(): void;
  /** Hosted players alone: somebody has used the system's controls, or the player's own button for the full screen. */
  systemTransport?(action: "play" | "pause" | "toggle" | "next" | "previous"): void;
  onFullscreenRequest?(): void;
}

/** A built player. Whoever built it puts the element into the page, calls `mount` once, and `destroy` in the end. */
export interface EmbedHandle {
  element: HTMLElement;
  mount?(): void;
  destroy?(): void;
  /** The player says itself when it is ready; loading its frame means nothing. */
  managesReadiness?: boolean;
}

/** Words of a frame's `sandbox` and of its `allow` */
export interface FrameRights {
  sandbox?: readonly string[];
  allow?: readonly string[];
}

/** Everything about one provider that doesn't need its player's code. */
export interface EmbedProviderDefinition {
  /** "" where the key is the name; it may be a marker, so ask `providerName` for it. */
  name: string;
  /** The first group is the provider's id for the address. */
  patterns: readonly RegExp[];
  skeleton(id: string): EmbedSkeleton;
  getThumbnail?(id: string): string | null;
  readiness?: ReadinessRules;
  supports?(id: string): boolean;
  /** Its player says itself when it is ready, with `onReady`. */
  playerReadiness?: boolean;
  /** What its frame may do beyond the rights that each frame has */
  frameRights?: FrameRights;
  nativeOverlay?(): boolean;
  /** Loads the code that builds players, on first use. */
  load(): Promise<{ build: EmbedBuilder }>;
}

export type EmbedBuilder = (id: string, options: EmbedBuildOptions) => EmbedHandle | null | Promise<EmbedHandle | null>;

export interface EmbedProvider extends Omit<EmbedProviderDefinition, "load"> {
  /** Nothing once `isCurrent` says no */
  build(id: string, options?: EmbedBuildOptions): Promise<EmbedHandle | null>;
}

/** What plays at an address. */
export interface EmbedMatch {
  /** The provider's key */
  provider: string;
  id: string;
  config: EmbedProvider;
}

/** What a player's place in its row has come to. */
export type EmbedLoadState = "loading" | "loaded" | "ready" | "unverified" | "error";
