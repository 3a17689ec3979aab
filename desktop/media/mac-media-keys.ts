/**
 * On macOS, the application only receives media keys if it has the system's accessibility permission. Pages show a tip
 * about this once, and open the settings where the permission is granted.
 */
import { basename } from "node:path";
import { app, shell, systemPreferences } from "electron";
import { loadSettings, saveSettings } from "../settings/index.ts";

const ACCESSIBILITY_SETTINGS = "x-apple.systempreferences:com.apple.preference.security?Privacy_Accessibility";

/**
 * Returns the name of the application in the system's list the first time that the permission is missing, and null
 * afterwards.
 */
export function takeMediaKeyTip(): string | null {
  const settings = loadSettings();
  if (settings.mediaKeyTipShown || systemPreferences.isTrustedAccessibilityClient(false)) return null;
  saveSettings({ ...settings, mediaKeyTipShown: true });
  return basename(app.getPath("exe"));
}

export async function openMediaKeySettings(): Promise<void> {
  await shell.openExternal(ACCESSIBILITY_SETTINGS);
}
