/**
 * Reports when the document of a page ends because it is reloaded, crashes or is closed. Everything that it has
 * reported before is then outdated.
 */
import type { WebContents } from "electron";

/** Calls back whenever a document ends, as long as the page exists. */
export function onDocumentEnd(page: WebContents, callback: () => void): void {
  // Not when a navigation starts: if it leads out of the application, it is canceled and the document remains.
  page.on("did-navigate", callback);
  page.on("render-process-gone", callback);
  page.once("destroyed", callback);
}
