/**
 * A collection in a frame on another website. Users can't sign in there, because they couldn't see who receives their
 * password.
 */
import { isForeignFrame } from "../../core/preferences/index.ts";
import { currentPath } from "../../core/routing/index.ts";
import { account } from "../../server/state/index.ts";

/** Opens everything outside the collection in a separate tab, until the visit ends. */
export function openOutsideLinksInTab(visit: AbortSignal): void {
  if (!isForeignFrame()) return;
  window.addEventListener(
    "dovenix-before-route-change",
    (event) => {
      event.preventDefault();
      const { webFeedBase } = account;
      window.open(new URL(new URL(currentPath()).pathname, webFeedBase).href, "_blank", "noopener");
    },
    { signal: visit },
  );
}
