/**
 * The desktop application's own settings: read once from "desktop-settings.json", kept in memory and written back as
 * a whole on every change. The rest of the main process reads and changes them through here.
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

/** Calls the listener with the settings whenever they have been stored. */
export const onSettingsSaved = saved.listen;

let settingsCache: DesktopSettings | undefined;
/** The file holds something that could not be read, which the next write must not destroy. */
let fileIsUnreadable = false;

function settingsFile(): string {
  return join(app.getPath("userData"), "desktop-settings.json");
}

function readSettingsFile(): SettingsInput | undefined {
  const path = settingsFile();
  try {
    const record: unknown = JSON.parse(readFileSync(path, "utf8"));
    if (typeof record !== "object" || record === null || Array.isArray(record)) throw new Error("It holds no record.");
    return record as SettingsInput;
  } catch (error) {
    fileIsUnreadable = existsSync(path);
    if (fileIsUnreadable) console.warn("Could not read desktop settings. Using defaults.", error);
    return undefined;
  }
}

/** The settings in memory. Callers pass a changed copy to `saveSettings` and leave this record as it is. */
export function loadSettings(): DesktopSettings {
  settingsCache ??= normalizeSettings(readSettingsFile());
  return settingsCache;
}

/** Stores the record and answers it in clean form. Throws when the file can't be written; memory has it all the same. */
export function saveSettings(settings: SettingsInput): DesktopSettings {
  // Before the first write we must know whether the file that it replaces could be read.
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

/** The language chosen on this device, from the given or the stored settings; nothing when none was chosen. */
export function desktopLanguageRecordSnapshot(settings?: SettingsInput): LanguageRecord | undefined {
  return languageRecordOf(settings ? normalizeSettings(settings) : loadSettings());
}

/** Whether the user has yet to make the first choices, so that their window opens in the place of a manager. */
export function isOnboardingNeeded(): boolean {
  return !loadSettings().onboardingComplete;
}
