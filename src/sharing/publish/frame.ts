/**
 * A collection in a frame on somebody else's page. Nobody signs in there: under a page of others, people can't see to whom they
 * give their password.
 */
import { isForeignFrame } from "../../core/preferences/index.ts";
import { currentPath } from "../../core/routing/index.ts";
import { AppState, type BookmarksState } from "../../server/state/index.ts";

/** Whatever leads away from the collection opens it in a tab of its own, until the visit ends. */
export function leaveFrameInTab(visit: AbortSignal): void {
  if (!isForeignFrame()) return;
  window.addEventListener(
    "dovenix-before-route-change",
    (event) => {
      event.preventDefault();
      const { webFeedBase } = AppState.bookmarks as BookmarksState;
      window.open(new URL(new URL(currentPath()).pathname, webFeedBase).href, "_blank", "noopener");
    },
    { signal: visit },
  );
}
