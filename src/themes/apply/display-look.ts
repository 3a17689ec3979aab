/**
 * The display settings of a look: converts between a theme's texts and the account's values, and restores earlier ones
 */
import { SETTINGS, type Setting, type SettingName } from "../../../shared/protocol/index.ts";
import { isServerAddress, serverAddress } from "../../core/addresses/index.ts";
import { isPublicPage, type SettingChoice, settingValue } from "../../server/state/index.ts";
import {
  DEFAULT_THEME_DISPLAY_STATE,
  isPlainObject,
  THEME_BACKGROUND_IMAGE_KEY,
  type ThemeDisplayUpdates,
} from "../file/index.ts";
import type { LookSnapshot, ThemeSelection } from "./look.ts";

/** The settings that a theme changes, in the order in which they are saved */
export type LookKey = keyof typeof DEFAULT_THEME_DISPLAY_STATE;
export const LOOK_KEYS = Object.keys(DEFAULT_THEME_DISPLAY_STATE) as readonly LookKey[];

type SelectionKey = Extract<SettingName, "selectedThemeSource" | "selectedThemeId">;
/** Values for the setting saver */
export type LookChoices = Map<LookKey | SelectionKey, SettingChoice>;

/**
 * The value as its control would set it. An unset value becomes the default, because only collections can leave
 * settings unset.
 */
function choiceOf(key: LookKey, stored: unknown): SettingChoice {
  if (stored === undefined || stored === null || stored === "") {
    if (isPublicPage() || key === THEME_BACKGROUND_IMAGE_KEY) return undefined;
    return DEFAULT_THEME_DISPLAY_STATE[key];
  }
  const { value }: Setting = SETTINGS[key];
  return value.kind === "whole" || value.kind === "onOff" ? Number(stored) : String(stored);
}

/** Converts a theme's changes to settings. */
export function lookChoices({ delete: dropped, set }: ThemeDisplayUpdates): LookChoices {
  const isNamed = (key: LookKey) => Object.hasOwn(set, key) || dropped.includes(key);
  return new Map(LOOK_KEYS.filter(isNamed).map((key) => [key, choiceOf(key, set[key])]));
}

export function selectionChoices({ id, source }: ThemeSelection): LookChoices {
  return new Map([
    ["selectedThemeSource", source],
    ["selectedThemeId", source === "customized" ? "" : id],
  ]);
}

function pictureAddress(stored: unknown): string {
  try {
    const picture: unknown = JSON.parse(String(stored || "null"));
    const full = isPlainObject(picture) ? picture["full"] : undefined;
    return typeof full === "string" ? new URL(full, serverAddress).href : "";
  } catch {
    return "";
  }
}

/** Whether two values of a setting look the same. An unset value looks like the default. */
export function looksSame(key: LookKey | SelectionKey, one: unknown, other: unknown): boolean {
  if (key === THEME_BACKGROUND_IMAGE_KEY) return pictureAddress(one) === pictureAddress(other);
  const standard = Object.hasOwn(DEFAULT_THEME_DISPLAY_STATE, key) ? DEFAULT_THEME_DISPLAY_STATE[key as LookKey] : "";
  const shown = (value: unknown) => String(value === undefined || value === "" ? standard : value);
  return shown(one) === shown(other);
}

/** The values that differ from what the page currently shows */
export function changedChoices(choices: LookChoices): LookChoices {
  return new Map([...choices].filter(([key, value]) => !looksSame(key, settingValue(key), value)));
}

/**
 * Whether a theme refers to a picture on another server. Pages load nothing from elsewhere, so the theme is applied
 * without it.
 */
export function hasExternalPicture({ set }: ThemeDisplayUpdates): boolean {
  const stored = set[THEME_BACKGROUND_IMAGE_KEY];
  if (stored === undefined) return false;
  const address = pictureAddress(stored);
  return !address || !isServerAddress(address);
}

/** The page's current look according to the settings, limited to those that themes change */
export function snapshotPrivateThemeDisplay(): LookSnapshot["display"] {
  const entries = LOOK_KEYS.map((key) => [key, settingValue(key)] as const);
  return Object.fromEntries(entries.filter(([, value]) => value !== undefined && value !== ""));
}

/** The changes that restore a snapshot */
export function createPrivateThemeDisplayStateUpdates(display: LookSnapshot["display"]): ThemeDisplayUpdates {
  const updates: ThemeDisplayUpdates = { set: {}, delete: [] };
  for (const key of LOOK_KEYS) {
    const value = display[key];
    if (value === undefined || value === "") updates.delete.push(key);
    else updates.set[key] = String(value);
  }
  return updates;
}

/** The source of the current look. If no theme is named, the look was made by hand. */
export function currentSelection(): ThemeSelection {
  const source = settingValue("selectedThemeSource") as ThemeSelection["source"] | "" | undefined;
  return source ? { source, id: String(settingValue("selectedThemeId") ?? "") } : { source: "customized", id: "" };
}
