/** Ends the page's loading state. */
import { q } from "../q/index.ts";

/** Elements that fade in with the page wait until the loader has gone. */
const LOADER_TIME = 100;

/** Call this when a page's first view is shown or its first request has succeeded. Further calls do nothing. */
export function markPageReady(): void {
  document.querySelector("#pageLoader")?.classList.add("hidden");
  q.delay(LOADER_TIME, () => {
    for (const element of [document.documentElement, document.body]) element.classList.add("loaded");
  });
}
