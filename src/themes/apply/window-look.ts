/** The window's part of a look: what shows through it, and how strong the picture in it is. A browser's window has none. */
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

/** The window's look now; nothing outside the desktop application. */
export async function getPrivateThemeDesktopSettings(): Promise<ThemeDesktopSettings | undefined> {
  const settings = await getDesktopSettings();
  return settings ? normalizeDesktopThemeSettings({ ...settings }) : undefined;
}

/** The whole values that a theme's changes stand for. The mode follows from the others, as the main process has it. */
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

/** What of the values is new. The mode is stored with others, and alone it changes nothing. */
export function newWindowValues(values: ThemeDesktopSettings, now: ThemeDesktopSettings): ThemeDesktopValues {
  const entries = Object.entries(values) as [ThemeDesktopKey, unknown][];
  const changed = entries.filter(([key, value]) => key !== "desktopAppearanceMode" && now[key] !== value);
  if (!changed.length) return {};
  return { ...Object.fromEntries(changed), desktopAppearanceMode: values.desktopAppearanceMode };
}

/** Gives the window other values, and has the page follow. */
export async function applyPrivateThemeDesktopUpdates(values: ThemeDesktopValues): Promise<void> {
  if (!Object.keys(values).length) return;
  const answer = await setDesktopSettings(values);
  if (answer) followDesktopAppearance(answer.settings);
}
