/**
 * The desktop settings' defaults and the rules that clean up every record read from the file or sent by a page.
 * Pure, because the bridge script shares them with the main process.
 */
import { type LanguageRecord, normalizeLanguageCode } from "../src/core/language-record.ts";
import { isOn, wholeNumber } from "../src/desktop/loose-values.ts";
import {
  APPEARANCE_MODES,
  type DesktopAppearanceMode,
  type DesktopOverlaySize,
  type DesktopSettings,
  type DesktopVibrancyMaterial,
  OVERLAY_SIZES,
  VIBRANCY_MATERIALS,
} from "../src/desktop/records.ts";

/** The order of the keys is their order in the file. */
export const DEFAULT_SETTINGS: Readonly<DesktopSettings> = {
  hotkey: "CommandOrControl+Shift+Space",
  browserMode: "default",
  browserPath: "",
  desktopWindowBackgroundEnabled: false,
  desktopAppearanceMode: "solid",
  desktopBackdropBlur: false,
  desktopBackdropBlurAmount: 20,
  desktopVibrancyMaterial: "hud",
  desktopBackgroundImageOpacity: 100,
  desktopWindowTransparency: 0,
  desktopOverlaySize: "default",
  autoDownloadUpdates: false,
  autoInstallUpdates: false,
  autoUpdatePrompted: false,
  lastUpdateCheck: 0,
  lastUpdatePromptVersion: "",
  language: "",
  languageModified: 0,
  onboardingComplete: false,
};

/** A settings record of any origin: its values are of any type until they are normalised. */
export type SettingsInput = Readonly<Record<string, unknown>>;

function oneOf<T extends string>(values: readonly T[], value: unknown, otherwise: T): T {
  return values.find((known) => known === value) ?? otherwise;
}

export function normalizeDesktopWindowBackgroundEnabled(value: unknown): boolean {
  return isOn(value);
}

export function normalizeDesktopAppearanceMode(value: unknown): DesktopAppearanceMode {
  return oneOf(APPEARANCE_MODES, value, DEFAULT_SETTINGS.desktopAppearanceMode);
}

export function normalizeDesktopBackdropBlur(value: unknown): boolean {
  return isOn(value);
}

export function normalizeDesktopBackdropBlurAmount(value: unknown): number {
  return wholeNumber(value, 40, DEFAULT_SETTINGS.desktopBackdropBlurAmount);
}

export function normalizeDesktopVibrancyMaterial(value: unknown): DesktopVibrancyMaterial {
  return oneOf(VIBRANCY_MATERIALS, value, DEFAULT_SETTINGS.desktopVibrancyMaterial);
}

export function normalizeDesktopBackgroundImageOpacity(value: unknown): number {
  return wholeNumber(value, 100, DEFAULT_SETTINGS.desktopBackgroundImageOpacity);
}

export function normalizeDesktopWindowTransparency(value: unknown): number {
  return wholeNumber(value, 100, DEFAULT_SETTINGS.desktopWindowTransparency);
}

export function normalizeDesktopOverlaySize(value: unknown): DesktopOverlaySize {
  return oneOf(OVERLAY_SIZES, value, DEFAULT_SETTINGS.desktopOverlaySize);
}

export function normalizeDesktopLanguage(value: unknown): DesktopSettings["language"] {
  return normalizeLanguageCode(value);
}

export function normalizeDesktopLanguageModified(value: unknown): number {
  return typeof value === "number" && Number.isFinite(value) && value > 0 ? value : 0;
}

/** The defaults overlaid with the given record, every known key cleaned up. Unknown keys stay as they are. */
export function normalizeSettings(record?: SettingsInput): DesktopSettings {
  const settings = { ...DEFAULT_SETTINGS, ...record } as DesktopSettings;
  // A shortcut that is no text would make the platform's shortcut service throw on every start.
  if (typeof settings.hotkey !== "string") settings.hotkey = DEFAULT_SETTINGS.hotkey;
  if (record && record["autoDownloadUpdates"] === undefined) {
    settings.autoDownloadUpdates = Boolean(record["autoUpdateChecks"]);
  }
  if (!settings.autoDownloadUpdates) settings.autoInstallUpdates = false;
  settings.desktopWindowBackgroundEnabled = normalizeDesktopWindowBackgroundEnabled(
    settings.desktopWindowBackgroundEnabled,
  );
  settings.desktopAppearanceMode = normalizeDesktopAppearanceMode(settings.desktopAppearanceMode);
  settings.desktopBackdropBlur =
    record?.["desktopBackdropBlur"] === undefined
      ? settings.desktopAppearanceMode === "blur"
      : normalizeDesktopBackdropBlur(settings.desktopBackdropBlur);
  settings.desktopBackdropBlurAmount = normalizeDesktopBackdropBlurAmount(settings.desktopBackdropBlurAmount);
  settings.desktopVibrancyMaterial = normalizeDesktopVibrancyMaterial(settings.desktopVibrancyMaterial);
  settings.desktopBackgroundImageOpacity = normalizeDesktopBackgroundImageOpacity(
    settings.desktopBackgroundImageOpacity,
  );
  settings.desktopWindowTransparency = normalizeDesktopWindowTransparency(settings.desktopWindowTransparency);
  settings.desktopOverlaySize = normalizeDesktopOverlaySize(settings.desktopOverlaySize);
  settings.language = normalizeDesktopLanguage(settings.language);
  settings.languageModified = normalizeDesktopLanguageModified(settings.languageModified);
  delete settings["autoUpdateChecks"];
  return settings;
}

/** The language chosen on this device, or nothing when none was. */
export function languageRecordOf(settings: DesktopSettings): LanguageRecord | undefined {
  return settings.language ? { language: settings.language, modified: settings.languageModified || 1 } : undefined;
}
