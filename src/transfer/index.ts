/** What others may use of `src/transfer/`: how bookmarks enter and leave an account. */
export { startClipboard } from "./clipboard/index.ts";
export { exportBookmarks } from "./export-bookmarks.ts";
export { importBookmarkFile, importSettings } from "./feature.ts";
