/** The window's part of a look: its transparency, and the opacity of the picture in it. A browser window has none. */
import { followDesktopAppearance, getDesktopSettings, setDesktopSettings } from "../../desktop/index.ts";
import {
  DESKTOP_THEME_DEFAULTS,
  normalizeDesktopThemeSettings,
  normalizeDesktopThemeValue,
  type ThemeDesktopKey,
  type ThemeDesktopSettings,
  type ThemeDesktopUpdates,
  type ThemeDesktopValues,
} from "../file/index.ts";

/** The window's current look; undefined outside the desktop application */
export async function getPrivateThemeDesktopSettings(): Promise<ThemeDesktopSettings | undefined> {
  const settings = await getDesktopSettings();
  return settings ? normalizeDesktopThemeSettings({ ...settings }) : undefined;
}

/**
 * The complete values that result from a theme's changes. The mode is derived from the others, as in the main process.
 */
export function windowValues(
  { delete: dropped, set }: ThemeDesktopUpdates,
  now: ThemeDesktopSettings,
): ThemeDesktopSettings {
  const defaults = Object.fromEntries(dropped.map((key) => [key, DESKTOP_THEME_DEFAULTS[key]]));
  const chosen = Object.fromEntries(
    Object.entries(set).map(([key, value]) => [key, normalizeDesktopThemeValue(key, value)]),
  );
  const values: ThemeDesktopSettings = { ...now, ...defaults, ...chosen };
  const { desktopBackdropBlur, desktopWindowTransparency } = values;
  const mode = desktopBackdropBlur ? "blur" : desktopWindowTransparency > 0 ? "transparent" : "solid";
  return { ...values, desktopAppearanceMode: mode };
}

/**
 * The values that differ from the current ones. The mode is only saved together with others, because it has no effect
 * alone.
 */
export function changedWindowValues(values: ThemeDesktopSettings, now: ThemeDesktopSettings): ThemeDesktopValues {
  const entries = Object.entries(values) as [ThemeDesktopKey, unknown][];
  const changed = entries.filter(([key, value]) => key !== "desktopAppearanceMode" && now[key] !== value);
  if (!changed.length) return {};
  return { ...Object.fromEntries(changed), desktopAppearanceMode: values.desktopAppearanceMode };
}

/** Applies other values to the window and to the page. */
export async function applyPrivateThemeDesktopUpdates(values: ThemeDesktopValues): Promise<void> {
  if (!Object.keys(values).length) return;
  const answer = await setDesktopSettings(values);
  if (answer) followDesktopAppearance(answer.settings);
}
