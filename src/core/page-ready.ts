/** The end of a page's loading state. */
import { q } from "./q/index.ts";

/** What fades in with the page waits until its loader is gone. */
const LOADER_TIME = 100;

/** Called when a page's first view is there, or its first request has succeeded. Calling it again does no harm. */
export function markPageReady(): void {
  q("#pageLoader").addClass("hidden");
  q.delay(LOADER_TIME, () => q("html, body").addClass("loaded"));
}
