/**
 * The look of a manager window, derived from the settings. Used by both the main process and the bridge script, so it
 * has no side effects.
 */
import type { DesktopWindowAppearance } from "./records.ts";
import { normalizeSettings, type SettingsInput } from "./settings-rules.ts";

/** The settings key for each field of an appearance record */
const SETTINGS_KEYS = {
  enabled: "desktopWindowBackgroundEnabled",
  mode: "desktopAppearanceMode",
  backdropBlur: "desktopBackdropBlur",
  backdropBlurAmount: "desktopBackdropBlurAmount",
  vibrancyMaterial: "desktopVibrancyMaterial",
  backgroundImageOpacity: "desktopBackgroundImageOpacity",
  transparency: "desktopWindowTransparency",
} as const satisfies Record<keyof DesktopWindowAppearance, string>;

/**
 * Accepts settings or an appearance record. If both names of a field are present, the one of the appearance record is
 * used.
 */
export function desktopAppearanceSnapshot(source: SettingsInput | DesktopWindowAppearance): DesktopWindowAppearance {
  const given = source as SettingsInput;
  const named = Object.entries(SETTINGS_KEYS).map(([field, key]) => [key, given[field] ?? given[key]]);
  const settings = normalizeSettings(Object.fromEntries(named.filter(([, value]) => value !== undefined)));
  const backdropBlur = settings.desktopBackdropBlur;
  const transparency = settings.desktopWindowTransparency;
  return {
    enabled: settings.desktopWindowBackgroundEnabled,
    mode: backdropBlur ? "blur" : transparency > 0 ? "transparent" : "solid",
    backdropBlur,
    backdropBlurAmount: settings.desktopBackdropBlurAmount,
    vibrancyMaterial: settings.desktopVibrancyMaterial,
    backgroundImageOpacity: settings.desktopBackgroundImageOpacity,
    transparency,
  };
}
