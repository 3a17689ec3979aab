/** The messages between the pages and the main process, by name. The bridge script and the main side both read them. */
import type { DovenixDesktop } from "../src/desktop/bridge.ts";

/** Bridge members that ask the main process and get its answer. */
export const REQUESTS = [
  "getBuildInfo",
  "getSettings",
  "setSettings",
  "chooseBrowser",
  "completeOnboarding",
  "openOnboarding",
  "closeOnboarding",
  "openExternalUrl",
  "getProtectedValue",
  "setProtectedValue",
  "removeProtectedValue",
] as const satisfies readonly (keyof DovenixDesktop)[];

export type RequestName = (typeof REQUESTS)[number];

/** The name under which a request travels. */
export function requestChannel(name: RequestName): string {
  return `dovenix:${name}`;
}
