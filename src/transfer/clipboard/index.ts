/** What others may use of `src/transfer/clipboard/`: bookmarks on their way through the clipboard. */
import { listHooks } from "../../lists/index.ts";
import { getBookmarkClipboard } from "./bookmark-clipboard.ts";

/** Gives the lists their clipboard until the visit ends. */
export function startClipboard(visit: AbortSignal): void {
  const clipboard = getBookmarkClipboard();
  visit.addEventListener("abort", () => clipboard.destroy(), { once: true });
  listHooks.handleClipboardKey = (event) => clipboard.handleKey(event);
}
