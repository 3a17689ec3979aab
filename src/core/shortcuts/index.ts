/** Keyboard shortcuts: their notation, recording them, and the one for the form for new bookmarks */
export {
  commandLetter,
  formatShortcut,
  isZoomShortcut,
  matchesShortcut,
  normalizeShortcut,
  type ShortcutConflict,
  shortcutConflict,
  shortcutFromEvent,
} from "./accelerators.ts";
export { getAddHelperShortcut, loadAddHelperShortcut, saveAddHelperShortcut } from "./add-helper-shortcut.ts";
export { HotkeyRecorder, type HotkeyRecorderView } from "./hotkey-recorder.ts";
export { ShortcutRecorder, type ShortcutRecorderOptions } from "./shortcut-recorder.ts";
