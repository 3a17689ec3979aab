/**
 * The names of the messages between the pages and the main process. Both the bridge script and the main process use
 * them. A message is named after the bridge member that sends it or passes it to the page.
 */
import type { DovenixDesktop } from "./bridge.ts";

/**
 * Bridge members that send a request to the main process and return its answer. `desktop/requests/` implements them.
 */
export const REQUESTS = [
  "getBuildInfo",
  "getSettings",
  "setSettings",
  "getUpdateState",
  "checkForUpdates",
  "upgradeApp",
  "installPreparedUpdate",
  "maybePromptAutoUpdates",
  "registerHotkey",
  "suspendHotkeyRegistration",
  "getHotkeyStatus",
  "chooseBrowser",
  "completeOnboarding",
  "openOnboarding",
  "closeOnboarding",
  "openExternalUrl",
  "captureThemeAuthoringScreenshot",
  "getProtectedValue",
  "setProtectedValue",
  "removeProtectedValue",
] as const satisfies readonly (keyof DovenixDesktop)[];

export type RequestName = (typeof REQUESTS)[number];

/** Internal messages between the bridge script and the main process */
type InnerMessage =
  | "readMediaOwnership"
  | "mediaMenuSpace"
  | "mediaQueueReady"
  | "watchMediaQueue"
  | "emptyQueueState"
  | "actEmptyPlayer"
  | "sharedWidgetStatus"
  | "sharedWidgetCommand";

export type MessageName = keyof DovenixDesktop | InnerMessage;

/** Bridge members that pass messages of the main process to the page's callbacks */
export type SubscriptionName = Extract<keyof DovenixDesktop, `on${string}`>;

/** The arguments of a subscription's callbacks */
export type News<Name extends SubscriptionName> = Parameters<Parameters<DovenixDesktop[Name]>[0]>;

/** Returns the channel on which a message is sent. */
export function channelOf(name: MessageName): string {
  return `dovenix:${name}`;
}
