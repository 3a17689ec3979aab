/**
 * The media keys of a Mac keyboard reach the application only with the system's accessibility permission. Pages show a
 * tip about it once, and open the place where it is given.
 */
import { basename } from "node:path";
import { app, shell, systemPreferences } from "electron";
import { loadSettings, saveSettings } from "../settings/index.ts";

const ACCESSIBILITY_SETTINGS = "x-apple.systempreferences:com.apple.preference.security?Privacy_Accessibility";

/** The name under which the system's list shows the application, the first time that the permission is missed. */
export function takeMediaKeyTip(): string | null {
  const settings = loadSettings();
  if (settings.mediaKeyTipShown || systemPreferences.isTrustedAccessibilityClient(false)) return null;
  saveSettings({ ...settings, mediaKeyTipShown: true });
  return basename(app.getPath("exe"));
}

export async function openMediaKeySettings(): Promise<void> {
  await shell.openExternal(ACCESSIBILITY_SETTINGS);
}
