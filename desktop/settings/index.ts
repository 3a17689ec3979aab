/** What the application keeps on this device: its own settings, and the short secrets of its pages. */
export { getProtectedValue, removeProtectedValue, setProtectedValue } from "./protected-store.ts";
export {
  desktopLanguageRecordSnapshot,
  isOnboardingNeeded,
  loadSettings,
  onSettingsSaved,
  saveSettings,
} from "./settings.ts";
