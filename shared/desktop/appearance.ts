/** How a manager window looks, derived from the settings. Pure: the main process and the bridge script both ask it. */
import type { DesktopWindowAppearance } from "./records.ts";
import { normalizeSettings, type SettingsInput } from "./settings-rules.ts";

/** The settings key behind each field of an appearance record. */
const SETTINGS_KEYS = {
  enabled: "desktopWindowBackgroundEnabled",
  mode: "desktopAppearanceMode",
  backdropBlur: "desktopBackdropBlur",
  backdropBlurAmount: "desktopBackdropBlurAmount",
  vibrancyMaterial: "desktopVibrancyMaterial",
  backgroundImageOpacity: "desktopBackgroundImageOpacity",
  transparency: "desktopWindowTransparency",
} as const satisfies Record<keyof DesktopWindowAppearance, string>;

/** Takes settings or an appearance record; where both name a field, the appearance's own name wins. */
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
