/**
 * Players that run in their own hidden windows, so that they keep playing while pages are opened and closed. These are
 * the messages between the page that shows a player, the main process and the player's own page.
 */
import type { Unsubscribe } from "./bridge.ts";

/** The kind of the window that runs such a player. Its page only gets `SharedWidgetBridge`. */
export const SHARED_WIDGET = "shared-widget";

/** Tells the bridge script of a manager window that players may run in their own windows. */
export const SHARED_WIDGETS_ARGUMENT = "--dovenix-desktop-shared-widgets";

export interface SharedWidgetIdentity {
  /** Identifies the account, the view and the user's consent */
  scope: string;
  stackId: string;
  /** The provider's key */
  provider: string;
  /** The provider's id of the media, or the address if there is no provider */
  id: string;
}

export interface SharedWidgetGeometry {
  visible: boolean;
  wanted: boolean;
  /** CSS pixels */
  width: number;
  height: number;
}

/** Commands that a player can support, in the order in which it reports them */
export const WIDGET_CAPABILITIES = ["play", "pause", "restart", "seek"] as const;
export type WidgetCapability = (typeof WIDGET_CAPABILITIES)[number];

export const WIDGET_SYSTEM_ACTIONS = ["play", "pause", "next", "previous", "toggle"] as const;
export type WidgetSystemAction = (typeof WIDGET_SYSTEM_ACTIONS)[number];

export const WIDGET_FAILURES = ["provider-timeout", "provider-error", "provider-build"] as const;
export type WidgetFailure = (typeof WIDGET_FAILURES)[number];

/** Reported by a player's page. Only contains members that have changed. */
export interface SharedWidgetStatus {
  ready?: boolean;
  capabilities?: readonly WidgetCapability[];
  playing?: boolean;
  ended?: true;
  /** The player has to be clicked before it can play */
  blocked?: boolean;
  attribution?: object | null;
  /** Seconds */
  position?: number;
  failed?: true;
  failureReason?: WidgetFailure;
  /** The user has used the system's media controls or a media key. Sent without other members. */
  systemAction?: WidgetSystemAction;
  /** The player wants to be shown full screen, which the page that shows it has to do */
  fullscreen?: true;
}

/** Sent to a player's page */
export type SharedWidgetCommand =
  | { load: { provider: string; id: string; autoplay: boolean } }
  /** This player is now the only one in the application */
  | { retained: true }
  | { action: "play" | "pause" | "restart" }
  | { action: "seek"; value: number };

/**
 * Input events on the picture of a player. Positions are in CSS pixels from its corner, and wheel deltas have the same
 * sign as in web pages.
 */
export type SharedWidgetInput =
  | { type: "mouseMove" | "mouseLeave"; x: number; y: number; buttons: number }
  | { type: "mouseDown" | "mouseUp"; x: number; y: number; button: number; clickCount: number }
  | { type: "mouseWheel"; x: number; y: number; deltaX: number; deltaY: number }
  /** `key` has the same names as in web pages */
  | { type: "keyDown" | "keyUp"; key: string; shift: boolean };

/** The directions in which the player can be scrolled at a position */
export type WidgetScroll = Record<"up" | "down" | "left" | "right", boolean>;

/** The bridge object of a player's page */
export interface SharedWidgetBridge {
  status(report: SharedWidgetStatus): void;
  onCommand(callback: (command: SharedWidgetCommand) => void): Unsubscribe;
}

declare global {
  /** Only defined in the page that runs a hidden player */
  var dovenixSharedWidget: SharedWidgetBridge | undefined;
}
