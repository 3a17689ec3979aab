/** The global shortcut. */
export {
  currentHotkeyStatus,
  registerHotkey,
  registerStoredHotkey,
  releaseShortcuts,
  suspendHotkeyRegistration,
} from "./hotkey.ts";
