/** The end of a page's loading state. */
import { q } from "../q/index.ts";

/** What fades in with the page waits until its loader is gone. */
const LOADER_TIME = 100;

/** Called when a page's first view is there, or its first request has succeeded. Calling it again does no harm. */
export function markPageReady(): void {
  document.querySelector("#pageLoader")?.classList.add("hidden");
  q.delay(LOADER_TIME, () => {
    for (const element of [document.documentElement, document.body]) element.classList.add("loaded");
  });
}
