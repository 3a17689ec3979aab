/** Keyboard shortcuts: their notation, recording them, and the one for the form for new bookmarks */
export {
  commandLetter,
  formatShortcut,
  isZoomShortcut,
  matchesShortcut,
  type ShortcutConflict,
  shortcutConflict,
  shortcutFromEvent,
  undoDirection,
} from "./accelerators.ts";
export { getAddHelperShortcut, loadAddHelperShortcut, saveAddHelperShortcut } from "./add-helper-shortcut.ts";
export { HotkeyRecorder } from "./hotkey-recorder.ts";
export { ShortcutRecorder } from "./shortcut-recorder.ts";
