/** What others may use of `src/transfer/export/`: bookmarks as shortcut files. */
export { shortcutRow } from "./shortcut-row.ts";
