/** The type of all themes in the library, wherever they come from, and the rules for their texts */
import { codePointSlice } from "../../../shared/bookmarks/index.ts";
import type { ThemeSource } from "../../../shared/protocol/index.ts";
import { cleanThemeText } from "../file/index.ts";

/** Where a theme can be used */
const THEME_TARGETS = ["web", "desktop", "extension", "mobile", "public"] as const;
export type ThemeTarget = (typeof THEME_TARGETS)[number];

export interface ThemeMetadata {
  attribution: string;
  compatibility: ThemeTarget[];
  tags: string[];
}

/** Who may see a theme, and where it is stored */
export interface ThemePrivacy {
  scope: "public" | "private";
  storage: "packaged" | "current" | "account" | "import" | "session" | "device";
}

export interface ThemeEntryActions {
  preview: boolean;
  apply: boolean;
  export: boolean;
  save: boolean;
  update: boolean;
  rename: boolean;
  delete: boolean;
  revert: boolean;
}

/**
 * "current": the current look. "applied": the same, after a theme was applied. "ready": a built-in theme that can be
 * used. "pending": read from a file and not yet applied. "saved": stored in the account. "active": the theme in use.
 */
export type ThemeEntryState = "current" | "applied" | "ready" | "unavailable" | "pending" | "saved" | "active";

/** The source of the entry for the current look */
export const CURRENT_LOOK = "current";
export type ThemeEntrySource = Exclude<ThemeSource, "customized"> | typeof CURRENT_LOOK;

export interface ThemeLibraryEntry {
  id: string;
  source: ThemeEntrySource;
  name: string;
  description: string;
  metadata: ThemeMetadata;
  privacy: ThemePrivacy;
  state: ThemeEntryState;
  actions: ThemeEntryActions;
  /** The name of the selected or stored file */
  fileName?: string;
  fileBytes?: number;
  /** The file in its text form; "" until it has been loaded */
  themeFile?: string;
  previewPath?: string;
  /** A picture as a data URL, or "" */
  previewDataUrl?: string;
  /** Why the theme can't be used; "" if it can */
  unavailableReason?: string;
}

const NO_ACTIONS: ThemeEntryActions = {
  ...{ preview: false, apply: false, export: false, save: false },
  ...{ update: false, rename: false, delete: false, revert: false },
};

/** The available actions */
export function allowActions(...names: (keyof ThemeEntryActions)[]): ThemeEntryActions {
  return { ...NO_ACTIONS, ...Object.fromEntries(names.map((name) => [name, true])) };
}

/** Converts any value to a line of text with at most `max` characters. */
export function cleanLine(value: unknown, max: number): string {
  return cleanThemeText(value ? String(value) : "", max);
}

/** The id by which settings and schedules refer to a theme: "Space Suit" becomes "space-suit". */
export function themeIdOf(value: unknown): string {
  const letters = String(value ?? "")
    .trim()
    .toLowerCase()
    .replace(/[^a-z\d-]+/g, "-");
  return codePointSlice(letters.replace(/^-+|-+$/g, ""), 64);
}

/** The known targets in an array or a comma-separated text */
export function readTargets(value: unknown, ifNone: readonly ThemeTarget[]): ThemeTarget[] {
  const words = (Array.isArray(value) ? value : cleanLine(value, 120).split(",")).map(themeIdOf);
  const targets = THEME_TARGETS.filter((target) => words.includes(target));
  targets.sort((one, other) => words.indexOf(one) - words.indexOf(other));
  return targets.length ? targets : [...ifNone];
}

/** The first tags of an array. A text is a single tag. */
export function readTags(value: unknown, max: number): string[] {
  const tags = Array.isArray(value) ? value : [value];
  return tags
    .map((tag) => cleanLine(tag, 40))
    .filter(Boolean)
    .slice(0, max);
}
