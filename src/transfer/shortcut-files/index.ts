/** Exporting bookmarks as an archive of shortcut files */
export { shortcutRow } from "./shortcut-row.ts";
