/** The display settings of a look: from the texts of a theme to the values that the account holds, and back to earlier ones. */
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

/** The settings that a theme changes, in the order in which they are saved. */
export type LookKey = keyof typeof DEFAULT_THEME_DISPLAY_STATE;
export const LOOK_KEYS = Object.keys(DEFAULT_THEME_DISPLAY_STATE) as readonly LookKey[];

type SelectionKey = Extract<SettingName, "selectedThemeSource" | "selectedThemeId">;
/** Choices for the one saver. */
export type LookChoices = Map<LookKey | SelectionKey, SettingChoice>;

/** The value as its control would choose it. Nothing chosen is the default, which only collections can leave away. */
function choiceOf(key: LookKey, stored: unknown): SettingChoice {
  if (stored === undefined || stored === null || stored === "") {
    if (isPublicPage() || key === THEME_BACKGROUND_IMAGE_KEY) return undefined;
    return DEFAULT_THEME_DISPLAY_STATE[key];
  }
  const { value }: Setting = SETTINGS[key];
  return value.kind === "whole" || value.kind === "onOff" ? Number(stored) : String(stored);
}

/** What a theme's changes mean for the settings. */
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

/** Whether two values of a setting look the same: one that nobody has chosen looks like the default. */
export function looksSame(key: LookKey | SelectionKey, one: unknown, other: unknown): boolean {
  if (key === THEME_BACKGROUND_IMAGE_KEY) return pictureAddress(one) === pictureAddress(other);
  const standard = Object.hasOwn(DEFAULT_THEME_DISPLAY_STATE, key) ? DEFAULT_THEME_DISPLAY_STATE[key as LookKey] : "";
  const shown = (value: unknown) => String(value === undefined || value === "" ? standard : value);
  return shown(one) === shown(other);
}

/** The choices of which the page shows something else. */
export function newChoices(choices: LookChoices): LookChoices {
  return new Map([...choices].filter(([key, value]) => !looksSame(key, settingValue(key), value)));
}

/**
 * Whether a theme names a picture without bringing it that lies on no server of ours. Pages load nothing from elsewhere, so the theme
 * applies without it.
 */
export function namesPictureElsewhere({ set }: ThemeDisplayUpdates): boolean {
  const stored = set[THEME_BACKGROUND_IMAGE_KEY];
  if (stored === undefined) return false;
  const address = pictureAddress(stored);
  return !address || !isServerAddress(address);
}

/** The look of the page as the settings have it: only what themes change. */
export function snapshotPrivateThemeDisplay(): LookSnapshot["display"] {
  const entries = LOOK_KEYS.map((key) => [key, settingValue(key)] as const);
  return Object.fromEntries(entries.filter(([, value]) => value !== undefined && value !== ""));
}

/** The changes that bring the saved look back to a snapshot. */
export function createPrivateThemeDisplayStateUpdates(display: LookSnapshot["display"]): ThemeDisplayUpdates {
  const updates: ThemeDisplayUpdates = { set: {}, delete: [] };
  for (const key of LOOK_KEYS) {
    const value = display[key];
    if (value === undefined || value === "") updates.delete.push(key);
    else updates.set[key] = String(value);
  }
  return updates;
}

/** Where the look comes from. Whatever nobody has chosen as a whole was made by hand. */
export function currentSelection(): ThemeSelection {
  const source = settingValue("selectedThemeSource") as ThemeSelection["source"] | "" | undefined;
  return source ? { source, id: String(settingValue("selectedThemeId") ?? "") } : { source: "customized", id: "" };
}
