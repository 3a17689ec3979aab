/**
 * Converts a checked theme to changes of settings: what to set and what to reset, for the account and for the window. A
 * theme replaces the whole look, so all settings it doesn't contain are reset.
 */
import { describeThemeAsset } from "./assets.ts";
import type { PendingTheme } from "./import.ts";
import { createThemeIssue, type ThemeIssue } from "./issues.ts";
import {
  THEME_DESKTOP_FIELDS,
  THEME_DISPLAY_FIELDS,
  type ThemeAsset,
  type ThemeDesktopKey,
  type ThemeDesktopValues,
  type ThemeDisplayKey,
  type ThemeFieldSpec,
  type ThemeValue,
} from "./schema.ts";
import { isDefaultThemeFieldValue, isPlainObject, type PlainObject } from "./values.ts";

/** The changes of one group of settings. No key is in both lists. */
export interface ThemeValueUpdates<Values, Key> {
  set: Values;
  /** Settings to reset to their defaults */
  delete: Key[];
}
/** Stored as texts */
export type ThemeDisplayUpdates = ThemeValueUpdates<Partial<Record<ThemeDisplayKey, string>>, ThemeDisplayKey>;
/** With their own types */
export type ThemeDesktopUpdates = ThemeValueUpdates<ThemeDesktopValues, ThemeDesktopKey>;

export interface ThemeUpdates {
  /** For the settings of the account, or of a public collection */
  target: "private" | "public";
  display: ThemeDisplayUpdates;
  desktop: ThemeDesktopUpdates;
  /** Pictures that still have to be stored */
  assets: { background?: ThemeAsset; preview?: ThemeAsset };
}

export type ThemeSettingsUpdates = { errors: ThemeIssue[]; warnings: ThemeIssue[] } & (
  | { ok: true; updates: ThemeUpdates }
  | { ok: false; updates: null }
);

export interface ThemeConversionOptions {
  /** If false, settings that the theme doesn't contain stay as they are. */
  complete?: boolean;
}

function buildThemeFieldUpdates(
  fields: Readonly<Record<string, ThemeFieldSpec>>,
  values: PlainObject,
  complete: boolean,
  asText: boolean,
): ThemeValueUpdates<Record<string, ThemeValue>, string> {
  const updates: ThemeValueUpdates<Record<string, ThemeValue>, string> = { set: {}, delete: [] };
  for (const [key, spec] of Object.entries(fields)) {
    if (spec.portable === false) continue;
    const value = values[key] as ThemeValue | undefined;
    if (value === undefined) {
      if (complete) updates.delete.push(key);
      continue;
    }
    const stored = spec.toRuntime ? spec.toRuntime(value) : value;
    if (stored === undefined || isDefaultThemeFieldValue(value, spec)) updates.delete.push(key);
    else updates.set[key] = asText ? String(stored) : stored;
  }
  return updates;
}

/** Accepts only themes that the import has checked. */
export function convertPendingThemeToPrivateSettings(
  pendingTheme: PendingTheme | null,
  { complete = true }: ThemeConversionOptions = {},
): ThemeSettingsUpdates {
  const given: unknown = pendingTheme;
  const mark = isPlainObject(given) ? given["_meta"] : undefined;
  if (!pendingTheme || !isPlainObject(mark) || mark["pendingTheme"] !== true) {
    const message = "A validated pending theme is required.";
    const error = createThemeIssue("THEME_NOT_VALIDATED", "", message, "validated pending theme", pendingTheme);
    return { ok: false, updates: null, errors: [error], warnings: [] };
  }
  const { assets, desktop, display } = pendingTheme.theme;
  const background = describeThemeAsset(assets.background);
  const preview = describeThemeAsset(assets.preview);
  const message = "The embedded background image was read and is waiting for the asset storage import path.";
  const [code, field] = ["THEME_BACKGROUND_WAITING", "theme.assets.background"];
  const waiting = createThemeIssue(code, field, message, "user-owned background asset import", background, "info");
  return {
    ok: true,
    updates: {
      target: "private",
      display: buildThemeFieldUpdates(THEME_DISPLAY_FIELDS, display, complete, true) as ThemeDisplayUpdates,
      desktop: buildThemeFieldUpdates(THEME_DESKTOP_FIELDS, desktop, complete, false) as ThemeDesktopUpdates,
      assets: {
        ...(background && { background: { ...background, role: "background" } }),
        ...(preview && { preview }),
      },
    },
    errors: [],
    warnings: background ? [waiting] : [],
  };
}
