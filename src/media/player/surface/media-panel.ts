/** Places one player surface on the page: in its row, over it, floating, or filling the small window. */
import type { PlayerStore } from "./player-store.ts";

export interface MediaPanelOptions {
  /** Of the floating player without its strip; 240 and 160 unless given */
  minWidth?: number;
  minHeight?: number;
  /** Only the width can change. */
  fixedHeight?: number;
  moveLabel?: string;
  resizeLabel?: string;
  /** The window has no room for the floating player. Told once, after the panel is done, until there was room again. */
  onUnavailable?(): void;
  /** Whether the page is the small window of the desktop. */
  isCompact?(): boolean;
  /** The player is drawn above the page, and so never moves into the list. */
  nativeOverlay?: boolean;
  storage?: PlayerStore | null;
}

export interface PinOptions {
  /** True unless given */
  animate?: boolean;
  /** The bar stays where it is, pinned to the page. */
  attached?: boolean;
  /** People show or hide the video: it fades. */
  eyeToggle?: boolean;
}

export class MediaPanel {
  /** The buttons of the window: empty and hidden until the controls bar fills it. */
  readonly windowActions = document.createElement("div");

  constructor(host: HTMLElement, _options: MediaPanelOptions = {}) {
    this.windowActions.className = "media-window-actions";
    host.append(this.windowActions);
  }

  /** Makes this element of a media row the place of the player. */
  attach(_anchor: HTMLElement): void {}

  /** Floats the player, or lays it back into its row. */
  pin(_floating: boolean, _options: PinOptions = {}): void {}

  /** Whether the player must survive changes of the list. */
  retain(_retained: boolean): void {}

  /** Places it anew with the next frame. */
  refresh(): void {}

  destroy(): void {}
}
