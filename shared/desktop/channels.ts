/**
 * The messages between the pages and the main process, by name. The bridge script and the main side both read them.
 * A message is named after the bridge member that sends it or hands it to the page.
 */
import type { DovenixDesktop } from "./bridge.ts";

/** Bridge members that ask the main process and get its answer; `desktop/requests/` has the answers. */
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

/** Messages that the bridge script and the main side exchange for themselves. */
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

/** Bridge members that hand news of the main process to the page's callbacks. */
export type SubscriptionName = Extract<keyof DovenixDesktop, `on${string}`>;

/** What the callbacks of a subscription get. */
export type News<Name extends SubscriptionName> = Parameters<Parameters<DovenixDesktop[Name]>[0]>;

/** The name under which a message travels. */
export function channelOf(name: MessageName): string {
  return `dovenix:${name}`;
}
