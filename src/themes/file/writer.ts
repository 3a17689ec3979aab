/**
 * Creates a theme file from the look of an account and its window. Never fails: values that can't be written are
 * reported and left out.
 */
import { embedThemeAsset, readBackgroundImageMeta } from "./assets.ts";
import { createThemeIssue, type ThemeIssue } from "./issues.ts";
import {
  THEME_BACKGROUND_IMAGE_KEY,
  THEME_DEFAULT_NAME,
  THEME_DESKTOP_FIELDS,
  THEME_DISPLAY_FIELDS,
  THEME_FORMAT_ID,
  THEME_GENERATOR_FIELD_LIMITS,
  THEME_REFERENCE_TIMESTAMP,
  THEME_SCHEMA_VERSION,
  THEME_TEXT_LIMITS,
  type ThemeAssets,
  type ThemeDesktopValues,
  type ThemeDisplayValues,
  type ThemeFieldSpec,
  type ThemeFile,
  type ThemeGenerator,
  type ThemeValue,
} from "./schema.ts";
import { cleanThemeText } from "./texts.ts";
import {
  isDefaultThemeFieldValue,
  isParsableDate,
  isPlainObject,
  normalizeThemeFieldValue,
  type PlainObject,
  toIsoTimestamp,
} from "./values.ts";

/** Used if the caller doesn't pass a version */
const APP_VERSION = "6.0.2";

export interface ThemeFileWriteOptions {
  /** The window's settings */
  desktopSettings?: object;
  /** Pictures as records or as their data. If `background` is omitted, the account's setting is used. */
  assets?: { background?: unknown; preview?: unknown };
  /** Includes settings that have their default value. */
  includeDefaults?: boolean;
  /** By default, the current time */
  exportedAt?: Date | string;
  appVersion?: string;
  /**
   * Pass names and descriptions from users through `plainThemeText` first, because files with other letters can't be
   * imported.
   */
  name?: string;
  description?: string;
  generatorApp?: string;
  generatorPlatform?: string;
}

export interface ThemeFileWriteResult {
  ok: true;
  theme: ThemeFile;
  /** The suggested name for the download */
  fileName: string;
  warnings: ThemeIssue[];
}

/**
 * Limits display settings to the range of theme files. Sliders have a larger range, and a value outside it would be
 * left out, which means the default.
 */
export function clampDisplayToThemes(display: PlainObject): Record<string, unknown> {
  const within = { ...display };
  for (const [key, spec] of Object.entries<ThemeFieldSpec>(THEME_DISPLAY_FIELDS)) {
    if (spec.type === "integer" && Number.parseInt(String(display[key]), 10) > spec.max) within[key] = spec.max;
  }
  return within;
}

function writeFields(
  fields: Readonly<Record<string, ThemeFieldSpec>>,
  stored: PlainObject,
  path: string,
  { includeDefaults }: ThemeFileWriteOptions,
  warnings: ThemeIssue[],
): Record<string, ThemeValue> {
  const written: Record<string, ThemeValue> = {};
  for (const [key, spec] of Object.entries(fields)) {
    const value = stored[key];
    if (spec.portable === false || value === undefined || value === null || value === "") continue;
    const themed = normalizeThemeFieldValue(key, value, spec);
    if (themed === undefined) {
      const message = "The current setting could not be normalized for export.";
      const code = "THEME_EXPORT_FIELD_SKIPPED";
      warnings.push(createThemeIssue(code, `${path}.${key}`, message, spec.type, value, "warning"));
    } else if (includeDefaults || !isDefaultThemeFieldValue(themed, spec)) written[key] = themed;
  }
  return written;
}

function writeAssets(display: PlainObject, { assets }: ThemeFileWriteOptions, warnings: ThemeIssue[]): ThemeAssets {
  const given = isPlainObject(assets) ? assets : {};
  const source =
    given["background"] === undefined
      ? readBackgroundImageMeta(display[THEME_BACKGROUND_IMAGE_KEY], warnings)
      : given["background"];
  const background = embedThemeAsset(source, "background", warnings, "theme.assets.background");
  const preview = embedThemeAsset(given["preview"], "preview", warnings, "theme.assets.preview");
  return { ...(background && { background }), ...(preview && { preview }) };
}

/** Writes the `display` group of the account's settings. */
export function buildThemeFile(settings: unknown, options: ThemeFileWriteOptions = {}): ThemeFileWriteResult {
  const warnings: ThemeIssue[] = [];
  const group = isPlainObject(settings) ? settings["display"] : undefined;
  const stored = isPlainObject(group) ? group : {};
  const shell = isPlainObject(options.desktopSettings) ? options.desktopSettings : {};
  const display: ThemeDisplayValues = writeFields(THEME_DISPLAY_FIELDS, stored, "theme.display", options, warnings);
  const desktop: ThemeDesktopValues = writeFields(THEME_DESKTOP_FIELDS, shell, "theme.desktop", options, warnings);
  const assets = writeAssets(stored, options, warnings);
  const name = cleanThemeText(options.name || THEME_DEFAULT_NAME, THEME_TEXT_LIMITS.name);
  const description = cleanThemeText(options.description, THEME_TEXT_LIMITS.description);
  const app = cleanThemeText(options.generatorApp, THEME_GENERATOR_FIELD_LIMITS.app);
  const platform = cleanThemeText(options.generatorPlatform, THEME_GENERATOR_FIELD_LIMITS.platform);
  const generator: ThemeGenerator = { ...(app && { app }), ...(platform && { platform }) };
  const theme: ThemeFile = {
    format: THEME_FORMAT_ID,
    schemaVersion: THEME_SCHEMA_VERSION,
    exportedAt: toIsoTimestamp(options.exportedAt),
    appVersion: cleanThemeText(options.appVersion || APP_VERSION, THEME_TEXT_LIMITS.appVersion),
    theme: { desktop, display, ...(Object.keys(assets).length > 0 && { assets }) },
    ...(name && { name }),
    ...(description && { description }),
    ...((app || platform) && { generator }),
  };
  return { ok: true, theme, fileName: buildThemeFileName(theme), warnings };
}

/** The JSON text of a theme file */
export function serializeThemeFile(file: ThemeFile): string {
  return JSON.stringify(file, null, 2);
}

/** The name for the download: the theme's name and the date */
function buildThemeFileName({ exportedAt, name }: ThemeFile): string {
  const words = cleanThemeText(name || THEME_DEFAULT_NAME)
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, "-")
    .replace(/^-|-$/g, "")
    .slice(0, 60)
    // The text may have been cut within a surrogate pair.
    .replace(/[-\ud800-\udbff]$/, "");
  const day = (isParsableDate(exportedAt) ? exportedAt : THEME_REFERENCE_TIMESTAMP).slice(0, 10);
  return `${words || "theme"}-${day}.dnv`;
}
