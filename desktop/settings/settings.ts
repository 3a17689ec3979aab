/**
 * The settings of the desktop application. They are read once from "desktop-settings.json", kept in memory, and written
 * completely after every change. The rest of the main process accesses them through this module.
 */
import { existsSync, readFileSync, renameSync } from "node:fs";
import { join } from "node:path";
import { app } from "electron";
import {
  type DesktopSettings,
  languageRecordOf,
  normalizeSettings,
  type SettingsInput,
} from "../../shared/desktop/index.ts";
import type { LanguageRecord } from "../../shared/language/index.ts";
import { createAnnouncement, replaceFile } from "../core/index.ts";

const saved = createAnnouncement<[settings: DesktopSettings]>();

/** Calls the listener with the settings whenever they have been saved. */
export const onSettingsSaved = saved.listen;

let settingsCache: DesktopSettings | undefined;
/** The file couldn't be read, so the next write must not overwrite it. */
let fileIsUnreadable = false;

function settingsFile(): string {
  return join(app.getPath("userData"), "desktop-settings.json");
}

function readSettingsFile(): SettingsInput | undefined {
  const path = settingsFile();
  try {
    const record: unknown = JSON.parse(readFileSync(path, "utf8"));
    if (typeof record !== "object" || record === null || Array.isArray(record))
      throw new Error("It doesn't contain a settings object.");
    return record as SettingsInput;
  } catch (error) {
    fileIsUnreadable = existsSync(path);
    if (fileIsUnreadable) console.warn("Could not read desktop settings. Using defaults.", error);
    return undefined;
  }
}

/** The current settings. Don't change this record, but pass a changed copy to `saveSettings`. */
export function loadSettings(): DesktopSettings {
  settingsCache ??= normalizeSettings(readSettingsFile());
  return settingsCache;
}

/**
 * Stores the settings and returns them in their normal form. Throws if the file can't be written; the settings still
 * apply until the application quits.
 */
export function saveSettings(settings: SettingsInput): DesktopSettings {
  // Read the file first, to find out whether it may be overwritten.
  loadSettings();
  const stored = normalizeSettings(settings);
  settingsCache = stored;
  const path = settingsFile();
  if (fileIsUnreadable) {
    renameSync(path, join(app.getPath("userData"), `desktop-settings.unreadable-${Date.now()}.json`));
    fileIsUnreadable = false;
  }
  replaceFile(path, JSON.stringify(stored, null, 2));
  saved.tell(stored);
  return stored;
}

/**
 * Returns the language chosen on this device, from the given or the stored settings, or undefined if none was chosen.
 */
export function desktopLanguageRecordSnapshot(settings?: SettingsInput): LanguageRecord | undefined {
  return languageRecordOf(settings ? normalizeSettings(settings) : loadSettings());
}

/** Whether the onboarding hasn't been completed yet, and is shown instead of a manager */
export function isOnboardingNeeded(): boolean {
  return !loadSettings().onboardingComplete;
}
