/** What others may use of `src/core/shortcuts/`: the keys that open and close the form for new bookmarks. */
export {
  formatShortcut,
  isZoomShortcut,
  matchesShortcut,
  normalizeShortcut,
  type ShortcutConflict,
  shortcutConflict,
  shortcutFromEvent,
} from "./accelerators.ts";
export { getAddHelperShortcut, loadAddHelperShortcut, saveAddHelperShortcut } from "./add-helper-shortcut.ts";
