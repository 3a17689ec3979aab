/** Makes a theme file from the look of an account and its window. It never fails: what can't be written is reported and left out. */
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

/** Until somebody says which version writes. */
const APP_VERSION = "6.0.2";

export interface ThemeFileWriteOptions {
  /** The window's settings. */
  desktopSettings?: object;
  /** Pictures: records with their data, or the data alone. Without `background`, the account's own setting is asked. */
  assets?: { background?: unknown; preview?: unknown };
  /** Writes what nobody has changed, too. */
  includeDefaults?: boolean;
  /** The present moment without it. */
  exportedAt?: Date | string;
  appVersion?: string;
  /** Names and descriptions that people have typed go through `plainThemeText` first: files with other letters aren't read. */
  name?: string;
  description?: string;
  generatorApp?: string;
  generatorPlatform?: string;
}

export interface ThemeFileWriteResult {
  ok: true;
  theme: ThemeFile;
  /** For the download. */
  fileName: string;
  warnings: ThemeIssue[];
}

/**
 * An account's display settings as files can hold them. Sliders go further than themes do; without this, what lies beyond would be
 * left out and come back as untouched.
 */
export function displayWithinThemes(display: PlainObject): Record<string, unknown> {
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

/** The JSON text of a theme file. */
export function serializeThemeFile(file: ThemeFile): string {
  return JSON.stringify(file, null, 2);
}

/** A name for the download: the theme's own, and the day. */
function buildThemeFileName({ exportedAt, name }: ThemeFile): string {
  const words = cleanThemeText(name || THEME_DEFAULT_NAME)
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, "-")
    .replace(/^-|-$/g, "")
    .slice(0, 60)
    // The cut may leave half a character.
    .replace(/[-\ud800-\udbff]$/, "");
  const day = (isParsableDate(exportedAt) ? exportedAt : THEME_REFERENCE_TIMESTAMP).slice(0, 10);
  return `${words || "theme"}-${day}.dnv`;
}
