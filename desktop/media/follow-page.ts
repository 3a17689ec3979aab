/** Tells when a page's document ends: it is loaded anew, crashes or closes. Whatever it had said holds no longer. */
import type { WebContents } from "electron";

/** Calls back at each end of a document, for as long as the page lives. */
export function onDocumentEnd(page: WebContents, callback: () => void): void {
  // Not when a navigation starts: one that leads out of the application is stopped then, and the document stays.
  page.on("did-navigate", callback);
  page.on("render-process-gone", callback);
  page.once("destroyed", callback);
}
