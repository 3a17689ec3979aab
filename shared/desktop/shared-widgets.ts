/**
 * Players that run in hidden windows of their own, so that a page can come and go while they play: what the page that shows one, the
 * main process and the player's own page tell each other.
 */
import type { Unsubscribe } from "./bridge.ts";

/** The kind of window that runs such a player: its page gets a bridge of its own, and nothing else. */
export const SHARED_WIDGET = "shared-widget";

/** Tells the bridge script of a manager that players may run in windows of their own. */
export const SHARED_WIDGETS_ARGUMENT = "--dovenix-desktop-shared-widgets";

export interface SharedWidgetIdentity {
  /** The account, the view and the consent for which it plays */
  scope: string;
  stackId: string;
  /** The provider's key */
  provider: string;
  /** What its provider calls the media; the address of those that come from no provider */
  id: string;
}

export interface SharedWidgetGeometry {
  visible: boolean;
  wanted: boolean;
  /** CSS pixels */
  width: number;
  height: number;
}

/** What a player can be told, in the order in which it says so */
export const WIDGET_CAPABILITIES = ["play", "pause", "restart", "seek"] as const;
export type WidgetCapability = (typeof WIDGET_CAPABILITIES)[number];

export const WIDGET_SYSTEM_ACTIONS = ["play", "pause", "next", "previous", "toggle"] as const;
export type WidgetSystemAction = (typeof WIDGET_SYSTEM_ACTIONS)[number];

export const WIDGET_FAILURES = ["provider-timeout", "provider-error", "provider-build"] as const;
export type WidgetFailure = (typeof WIDGET_FAILURES)[number];

/** What a player's page reports; only what there is to say. */
export interface SharedWidgetStatus {
  ready?: boolean;
  capabilities?: readonly WidgetCapability[];
  playing?: boolean;
  ended?: true;
  /** It needs a click in the player itself. */
  blocked?: boolean;
  attribution?: object | null;
  /** Seconds */
  position?: number;
  failed?: true;
  failureReason?: WidgetFailure;
  /** Somebody has used the system's controls or a media key; stands alone. */
  systemAction?: WidgetSystemAction;
  /** The player wants to fill the screen, which is for its owner to do. */
  fullscreen?: true;
}

/** What a player's page is told. */
export type SharedWidgetCommand =
  | { load: { provider: string; id: string; autoplay: boolean } }
  /** The one player of the application now */
  | { retained: true }
  | { action: "play" | "pause" | "restart" }
  | { action: "seek"; value: number };

/** What happens on a player's picture. Places are CSS pixels from its corner, wheels turn as in the web. */
export type SharedWidgetInput =
  | { type: "mouseMove" | "mouseLeave"; x: number; y: number; buttons: number }
  | { type: "mouseDown" | "mouseUp"; x: number; y: number; button: number; clickCount: number }
  | { type: "mouseWheel"; x: number; y: number; deltaX: number; deltaY: number }
  /** `key` as the web names it */
  | { type: "keyDown" | "keyUp"; key: string; shift: boolean };

/** Where the player can be scrolled at some point */
export type WidgetScroll = Record<"up" | "down" | "left" | "right", boolean>;

/** The bridge object of a player's page */
export interface SharedWidgetBridge {
  status(report: SharedWidgetStatus): void;
  onCommand(callback: (command: SharedWidgetCommand) => void): Unsubscribe;
}

declare global {
  /** There only in the page that runs a hidden player */
  var dovenixSharedWidget: SharedWidgetBridge | undefined;
}
