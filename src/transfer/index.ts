/** What others may use of `src/transfer/`: how bookmarks leave an account. */
export { exportBookmarks } from "./export-bookmarks.ts";
