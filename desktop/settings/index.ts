/** What the application stores on this device: its settings, and short secrets for the pages */
export { getProtectedValue, removeProtectedValue, setProtectedValue } from "./protected-store.ts";
export {
  desktopLanguageRecordSnapshot,
  isOnboardingNeeded,
  loadSettings,
  onSettingsSaved,
  saveSettings,
} from "./settings.ts";
