/**
 * The format of theme files: their properties, the settings that they may contain with ranges and defaults, and limits.
 * Everything else in this folder uses these tables.
 */
import {
  APPEARANCE_MODES,
  DEFAULT_SETTINGS,
  type DesktopSettings,
  VIBRANCY_MATERIALS,
} from "../../../shared/desktop/index.ts";
import { BLEND_MODES, MAX_BACKGROUND_BYTES } from "../../../shared/protocol/index.ts";
import { DEFAULT_PICKER_COLOR, DEFAULT_TEXT_COLOR } from "../../core/ui/colors/index.ts";
import { backgroundImageSetting, normalizeBackgroundImageValue } from "./background-meta.ts";

export const THEME_FORMAT_ID = "dovenix.theme";
export const THEME_SCHEMA_VERSION = 1;
export const THEME_DEFAULT_NAME = "Dovenix Theme";
export const THEME_BACKGROUND_IMAGE_KEY = "background-image";
/** For files that need a date but have none */
export const THEME_REFERENCE_TIMESTAMP = "2026-01-01T00:00:00.000Z";

/** The maximum length of the JSON text */
export const THEME_MAX_JSON_BYTES = 10 * 1024 * 1024;
/** The maximum size of a background picture, decoded */
export const THEME_ASSET_MAX_BYTES = MAX_BACKGROUND_BYTES;
/** The maximum size of any other picture, decoded */
export const THEME_PREVIEW_ASSET_MAX_BYTES = Math.floor(1.7 * 1024 * 1024);
/** The maximum size of all pictures in a file, decoded */
export const THEME_ASSET_TOTAL_MAX_BYTES = THEME_ASSET_MAX_BYTES + THEME_PREVIEW_ASSET_MAX_BYTES;

export const THEME_ALLOWED_IMAGE_MEDIA_TYPES = ["image/jpeg", "image/png", "image/webp"] as const;
export type ThemeImageMediaType = (typeof THEME_ALLOWED_IMAGE_MEDIA_TYPES)[number];

/** The first characters of such a picture in Base64 */
export const THEME_IMAGE_SIGNATURES: { readonly [Type in ThemeImageMediaType]: readonly string[] } = {
  "image/jpeg": ["/9j/"],
  "image/png": ["iVBORw0KGgo"],
  "image/webp": ["UklGR"],
};

export const THEME_ASSET_ROLES = ["background", "preview"] as const;
export type ThemeAssetRole = (typeof THEME_ASSET_ROLES)[number];

export const THEME_ASSET_FIELDS = [
  "type",
  "role",
  "mediaType",
  "width",
  "height",
  "bytes",
  "encoding",
  "data",
] as const satisfies readonly (keyof ThemeAsset)[];

/** The properties that may contain the data of a picture to embed, in this order */
export const THEME_ASSET_DATA_KEYS = ["data", "dataUrl", "full", "regular", "thumb"] as const;
/** Properties that refer to files elsewhere, which embedded pictures must not have */
export const THEME_ASSET_REMOTE_KEYS = ["url", "src", "href", "source", "link", "path", "full"] as const;

export const THEME_REQUIRED_FIELDS = ["format", "schemaVersion", "exportedAt", "appVersion", "theme"] as const;
export const THEME_OPTIONAL_FIELDS = ["name", "author", "description", "generator"] as const;
/** In characters */
export const THEME_TEXT_LIMITS = { name: 80, author: 80, description: 240, appVersion: 40 } as const;
export const THEME_GENERATOR_FIELD_LIMITS = { app: 40, platform: 40 } as const;

/** Refused anywhere in a file, because copying them could change prototypes */
export const THEME_UNSAFE_OBJECT_KEYS: readonly string[] = ["__proto__", "prototype", "constructor"];
/** Their values are left out of all reports that users may share. */
export const THEME_FORBIDDEN_KEYS: readonly string[] = [
  ...["email", "user", "user_id", "password", "pass"],
  ...["token", "session", "hash", "cookie"],
];

/** How lists may be blended with the background picture */
export const THEME_BLEND_MODES = BLEND_MODES.flat();

interface Spec<Value> {
  /** The value of a setting that hasn't been changed. Files omit it, and applying it resets the setting. */
  readonly defaultValue: Value;
  /** False for settings that are never exported */
  readonly portable?: false;
  /** Converts a stored setting to the theme's value. */
  readonly toTheme?: (stored: unknown) => Value | undefined;
  /** Converts the theme's value to the stored setting; undefined resets it. */
  readonly toRuntime?: (value: unknown) => string | undefined;
}
export interface IntegerFieldSpec extends Spec<number> {
  readonly type: "integer";
  readonly min: number;
  readonly max: number;
}
export interface ColorFieldSpec extends Spec<string> {
  readonly type: "color";
}
export interface EnumFieldSpec<Word extends string = string> extends Spec<Word> {
  readonly type: "enum";
  readonly values: readonly Word[];
}
export interface BooleanFieldSpec extends Spec<boolean> {
  readonly type: "boolean";
}
export interface BackgroundImageFieldSpec extends Spec<string> {
  readonly type: "background-image";
}
export type ThemeFieldSpec =
  IntegerFieldSpec | ColorFieldSpec | EnumFieldSpec | BooleanFieldSpec | BackgroundImageFieldSpec;

/** Whether a stored switch is on, regardless of the stored type */
export function isSwitchedOn(value: unknown): boolean {
  return value === true || ((typeof value === "string" || typeof value === "number") && Number(value) === 1);
}

const whole = (max: number, defaultValue: number): IntegerFieldSpec => ({ type: "integer", min: 0, max, defaultValue });
const color = (defaultValue: string): ColorFieldSpec => ({ type: "color", defaultValue });
const oneOf = <Word extends string>(values: readonly Word[], defaultValue: Word): EnumFieldSpec<Word> => ({
  type: "enum",
  values,
  defaultValue,
});
/** One of several options. Unknown values count as the default, which isn't stored. */
const storedChoice = <Word extends string>(values: readonly Word[], defaultValue: Word): EnumFieldSpec<Word> => ({
  ...oneOf(values, defaultValue),
  toTheme: (stored) => values.find((value) => value === stored) ?? defaultValue,
  toRuntime: (value) => (value === defaultValue ? undefined : values.find((each) => each === value)),
});
const storedSwitch: BooleanFieldSpec = {
  type: "boolean",
  defaultValue: false,
  toTheme: isSwitchedOn,
  toRuntime: (value) => (value === true ? "1" : undefined),
};

/** The account's settings that a theme changes, in the order of theme files */
export const THEME_DISPLAY_FIELDS = {
  brightness: storedChoice(["dark", "dim", "light"], "dark"),
  [THEME_BACKGROUND_IMAGE_KEY]: {
    type: "background-image",
    defaultValue: "",
    toTheme: normalizeBackgroundImageValue,
    toRuntime: backgroundImageSetting,
  } as BackgroundImageFieldSpec,
  backgroundBrightness: whole(200, 100),
  backgroundBlur: whole(49, 0),
  backgroundMotion: storedSwitch,
  mixBlendMode: storedChoice(["off", ...THEME_BLEND_MODES], "off"),
  stackBrightness: whole(200, 100),
  stackBackgroundEnabled: storedSwitch,
  stackBackgroundColor: color(DEFAULT_PICKER_COLOR),
  stackBackgroundOpacity: whole(100, 100),
  stackTextEnabled: storedSwitch,
  stackTextColor: color(DEFAULT_TEXT_COLOR),
  backgroundTextEnabled: storedSwitch,
  backgroundTextColor: color(DEFAULT_TEXT_COLOR),
  reducedMotionAll: { ...storedSwitch, portable: false } as BooleanFieldSpec,
} as const;

const shell = DEFAULT_SETTINGS;

/** The window's settings that a theme changes. They keep their types instead of being converted to texts. */
export const THEME_DESKTOP_FIELDS = {
  desktopWindowBackgroundEnabled: { type: "boolean", defaultValue: shell.desktopWindowBackgroundEnabled },
  desktopAppearanceMode: oneOf(APPEARANCE_MODES, shell.desktopAppearanceMode),
  desktopBackdropBlur: { type: "boolean", defaultValue: shell.desktopBackdropBlur },
  desktopBackdropBlurAmount: whole(40, shell.desktopBackdropBlurAmount),
  desktopVibrancyMaterial: oneOf(VIBRANCY_MATERIALS, shell.desktopVibrancyMaterial),
  desktopBackgroundImageOpacity: whole(100, shell.desktopBackgroundImageOpacity),
  desktopWindowTransparency: whole(100, shell.desktopWindowTransparency),
} as const satisfies Partial<Record<keyof DesktopSettings, ThemeFieldSpec>>;

export type ThemeDisplayKey = keyof typeof THEME_DISPLAY_FIELDS;
export type ThemeDesktopKey = keyof typeof THEME_DESKTOP_FIELDS;

type ValuesOf<Fields extends Readonly<Record<string, ThemeFieldSpec>>> = {
  [Key in keyof Fields]: Fields[Key] extends Spec<infer Value> ? Value : never;
};
/** Values as files contain them */
export type ThemeDisplayValues = Partial<ValuesOf<typeof THEME_DISPLAY_FIELDS>>;
/** All values, as in the window's settings */
export type ThemeDesktopSettings = Pick<DesktopSettings, ThemeDesktopKey>;
export type ThemeDesktopValues = Partial<ThemeDesktopSettings>;
export type ThemeValue = string | number | boolean;

/** An embedded picture */
export interface ThemeAsset {
  type: "image";
  role: ThemeAssetRole;
  mediaType: ThemeImageMediaType;
  /** In pixels, according to the file */
  width: number;
  height: number;
  /** The decoded size */
  bytes: number;
  encoding: "base64";
  /** Imported files may omit it. */
  data?: string;
}

/** The embedded pictures of a theme. All others are ignored. */
export interface ThemeAssets {
  background?: ThemeAsset;
  preview?: ThemeAsset;
  [other: string]: ThemeAsset | undefined;
}

export interface ThemeGenerator {
  app?: string;
  platform?: string;
}

/** The content of an exported theme file */
export interface ThemeFile {
  format: typeof THEME_FORMAT_ID;
  schemaVersion: number;
  /** An ISO 8601 date and time */
  exportedAt: string;
  appVersion: string;
  theme: { desktop?: ThemeDesktopValues; display: ThemeDisplayValues; assets?: ThemeAssets };
  name?: string;
  description?: string;
  generator?: ThemeGenerator;
  author?: string;
}

/** A summary of the format, for reports */
export const THEME_SCHEMA_INFO = {
  format: THEME_FORMAT_ID,
  schemaVersion: THEME_SCHEMA_VERSION,
  displayFields: Object.keys(THEME_DISPLAY_FIELDS) as readonly ThemeDisplayKey[],
  desktopFields: Object.keys(THEME_DESKTOP_FIELDS) as readonly ThemeDesktopKey[],
  maxJsonBytes: THEME_MAX_JSON_BYTES,
  assetMaxBytes: THEME_ASSET_MAX_BYTES,
  assetTotalMaxBytes: THEME_ASSET_TOTAL_MAX_BYTES,
  allowedImageMediaTypes: [...THEME_ALLOWED_IMAGE_MEDIA_TYPES] as readonly ThemeImageMediaType[],
} as const;
