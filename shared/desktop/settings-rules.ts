/**
 * The defaults of the desktop settings, and the rules that correct records from the file and from pages. The bridge
 * script and the main process share them, so they have no side effects.
 */
import { type LanguageRecord, normalizeLanguageCode } from "../language/index.ts";
import { isOn, wholeNumber } from "./loose-values.ts";
import { APPEARANCE_MODES, type DesktopSettings, OVERLAY_SIZES, VIBRANCY_MATERIALS } from "./records.ts";

/** The file contains the keys in this order. */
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

/** A settings record from any source. Its values can have any type until they are normalized. */
export type SettingsInput = Readonly<Record<string, unknown>>;

/**
 * Returns the defaults overridden by the given record, with all known keys corrected. Unknown keys stay as they are.
 */
export function normalizeSettings(record?: SettingsInput): DesktopSettings {
  const { autoUpdateChecks, ...given }: Record<string, unknown> = { ...DEFAULT_SETTINGS, ...record };
  const isOlder = record && record["autoDownloadUpdates"] === undefined;
  const autoDownloadUpdates = isOlder ? Boolean(autoUpdateChecks) : given["autoDownloadUpdates"];
  const number = (key: keyof DesktopSettings, highest: number) =>
    wholeNumber(given[key], highest, Number(DEFAULT_SETTINGS[key]));
  const word = <Key extends keyof DesktopSettings>(key: Key, words: readonly DesktopSettings[Key][]) =>
    words.find((known) => known === given[key]) ?? DEFAULT_SETTINGS[key];
  const desktopAppearanceMode = word("desktopAppearanceMode", APPEARANCE_MODES);
  const { languageModified } = given;
  const cleaned: Partial<DesktopSettings> = {
    // If the shortcut weren't a text, registering it would throw at every start.
    hotkey: typeof given["hotkey"] === "string" ? given["hotkey"] : DEFAULT_SETTINGS.hotkey,
    desktopWindowBackgroundEnabled: isOn(given["desktopWindowBackgroundEnabled"]),
    desktopAppearanceMode,
    desktopBackdropBlur:
      record?.["desktopBackdropBlur"] === undefined
        ? desktopAppearanceMode === "blur"
        : isOn(record["desktopBackdropBlur"]),
    desktopBackdropBlurAmount: number("desktopBackdropBlurAmount", 40),
    desktopVibrancyMaterial: word("desktopVibrancyMaterial", VIBRANCY_MATERIALS),
    desktopBackgroundImageOpacity: number("desktopBackgroundImageOpacity", 100),
    desktopWindowTransparency: number("desktopWindowTransparency", 100),
    desktopOverlaySize: word("desktopOverlaySize", OVERLAY_SIZES),
    language: normalizeLanguageCode(given["language"]),
    languageModified:
      typeof languageModified === "number" && Number.isFinite(languageModified) && languageModified > 0
        ? languageModified
        : 0,
  };
  const settings = { ...given, ...cleaned, autoDownloadUpdates } as DesktopSettings;
  if (!autoDownloadUpdates) settings.autoInstallUpdates = false;
  return settings;
}

/** Returns the language chosen on this device, or undefined. */
export function languageRecordOf(settings: DesktopSettings): LanguageRecord | undefined {
  return settings.language ? { language: settings.language, modified: settings.languageModified || 1 } : undefined;
}
