/**
 * The rules for single values, shared by writing, reading and applying themes. None of these functions throws, whatever
 * value it gets.
 */
import { isOn, wholeNumber } from "../../../shared/desktop/index.ts";
import {
  isSwitchedOn,
  THEME_BACKGROUND_IMAGE_KEY,
  THEME_DESKTOP_FIELDS,
  THEME_DISPLAY_FIELDS,
  THEME_IMAGE_SIGNATURES,
  type ThemeDesktopKey,
  type ThemeDesktopSettings,
  type ThemeDisplayKey,
  type ThemeFieldSpec,
  type ThemeImageMediaType,
  type ThemeValue,
} from "./schema.ts";

/** The default display settings of an account, in the order in which they are saved */
export const DEFAULT_THEME_DISPLAY_STATE = {
  brightness: "",
  [THEME_BACKGROUND_IMAGE_KEY]: "",
  backgroundBrightness: THEME_DISPLAY_FIELDS.backgroundBrightness.defaultValue,
  backgroundBlur: THEME_DISPLAY_FIELDS.backgroundBlur.defaultValue,
  backgroundMotion: 0,
  mixBlendMode: THEME_DISPLAY_FIELDS.mixBlendMode.defaultValue,
  stackBrightness: THEME_DISPLAY_FIELDS.stackBrightness.defaultValue,
  stackBackgroundEnabled: 0,
  stackBackgroundColor: THEME_DISPLAY_FIELDS.stackBackgroundColor.defaultValue,
  stackBackgroundOpacity: THEME_DISPLAY_FIELDS.stackBackgroundOpacity.defaultValue,
  stackTextEnabled: 0,
  stackTextColor: THEME_DISPLAY_FIELDS.stackTextColor.defaultValue,
  backgroundTextEnabled: 0,
  backgroundTextColor: THEME_DISPLAY_FIELDS.backgroundTextColor.defaultValue,
} as const satisfies Partial<Record<ThemeDisplayKey, string | number>>;

/** The default settings of a window, as far as themes change them */
export const DESKTOP_THEME_DEFAULTS = Object.fromEntries(
  Object.entries(THEME_DESKTOP_FIELDS).map(([key, { defaultValue }]) => [key, defaultValue]),
) as Readonly<ThemeDesktopSettings>;

export type PlainObject = Readonly<Record<string, unknown>>;

/** Whether a value is an object but not an array */
export function isPlainObject(value: unknown): value is PlainObject {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** A color as "#rrggbb" in lower case, or undefined if the value isn't one */
export function normalizeHexColor(value: unknown): string | undefined {
  const text = typeof value === "string" ? value.trim().toLowerCase() : "";
  return /^#[0-9a-f]{6}$/.test(text) ? text : undefined;
}

/** Whether a text is a valid date */
export function isParsableDate(value: unknown): value is string {
  return typeof value === "string" && Number.isFinite(Date.parse(value));
}

/** An ISO 8601 timestamp for a date or its text; the current time for anything else */
export function toIsoTimestamp(value: unknown): string {
  const date = value instanceof Date ? value : new Date(isParsableDate(value) ? value : Date.now());
  return (Number.isNaN(date.getTime()) ? new Date() : date).toISOString();
}

/** Converts a stored setting to a theme's value; undefined if it is invalid. All stored values may be texts. */
export function normalizeThemeFieldValue(_key: string, value: unknown, spec: ThemeFieldSpec): ThemeValue | undefined {
  if (spec.toTheme) return spec.toTheme(value);
  switch (spec.type) {
    case "integer": {
      const number = typeof value === "string" || typeof value === "number" ? Number.parseInt(String(value), 10) : NaN;
      return number >= spec.min && number <= spec.max ? number : undefined;
    }
    case "color":
      return normalizeHexColor(value);
    case "enum":
      return spec.values.find((known) => known === value);
    case "boolean":
      return isSwitchedOn(value);
    default:
      return undefined;
  }
}

/** Whether a theme's value is the default */
export function isDefaultThemeFieldValue(value: unknown, spec: ThemeFieldSpec): boolean {
  return value === spec.defaultValue;
}

/** A deep copy */
export function cloneThemeJson<Value>(value: Value): Value {
  return value === undefined ? value : (JSON.parse(JSON.stringify(value)) as Value);
}

/** The decoded size of a Base64 text, in bytes */
export function base64DecodedByteCount(text: unknown): number {
  if (typeof text !== "string" || !text) return 0;
  const filling = text.endsWith("==") ? 2 : text.endsWith("=") ? 1 : 0;
  return Math.floor((text.length * 3) / 4) - filling;
}

/** Whether a Base64 text starts like a picture of this type */
export function matchesImageSignature(text: string, mediaType: string): mediaType is ThemeImageMediaType {
  const known = Object.hasOwn(THEME_IMAGE_SIGNATURES, mediaType);
  return known && THEME_IMAGE_SIGNATURES[mediaType as ThemeImageMediaType].some((start) => text.startsWith(start));
}

/** A valid value for a setting of the window, whatever was passed; undefined if themes don't change that setting */
export function normalizeDesktopThemeValue(key: string, value: unknown): ThemeValue | undefined {
  if (!Object.hasOwn(THEME_DESKTOP_FIELDS, key)) return undefined;
  const spec: ThemeFieldSpec = THEME_DESKTOP_FIELDS[key as ThemeDesktopKey];
  if (spec.type === "integer") return wholeNumber(value, spec.max, spec.defaultValue);
  if (spec.type === "boolean") return isOn(value);
  return normalizeThemeFieldValue(key, value, spec) ?? spec.defaultValue;
}

/** All settings of the window that themes change, with valid values */
export function normalizeDesktopThemeSettings(settings: PlainObject = {}): ThemeDesktopSettings {
  const keys = Object.keys(THEME_DESKTOP_FIELDS);
  return Object.fromEntries(
    keys.map((key) => [key, normalizeDesktopThemeValue(key, settings[key])]),
  ) as unknown as ThemeDesktopSettings;
}
