/** Copying and pasting bookmarks */
import { listHooks } from "../../lists/index.ts";
import { getBookmarkClipboard } from "./bookmark-clipboard.ts";

/** Adds the clipboard to the lists until the visit ends. */
export function startClipboard(visit: AbortSignal): void {
  const clipboard = getBookmarkClipboard();
  visit.addEventListener("abort", () => clipboard.destroy(), { once: true });
  listHooks.handleClipboardKey = (event) => clipboard.handleKey(event);
}
