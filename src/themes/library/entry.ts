/** What every theme in the library is, wherever it comes from, and the rules for its texts. */
import { codePointSlice } from "../../../shared/bookmarks/index.ts";
import type { ThemeSource } from "../../../shared/protocol/index.ts";
import { cleanThemeText } from "../file/index.ts";

/** Where a theme can be used. */
export const THEME_TARGETS = ["web", "desktop", "extension", "mobile", "public"] as const;
export type ThemeTarget = (typeof THEME_TARGETS)[number];

export interface ThemeMetadata {
  attribution: string;
  compatibility: ThemeTarget[];
  tags: string[];
}

/** Who may see a theme, and where it lies. */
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
 * "current": the look as it is. "applied": the same, after a theme was applied. "ready": one of ours that can be used. "pending": read from a file
 * and not yet applied. "saved": kept by the account. "active": the theme that is worn.
 */
export type ThemeEntryState = "current" | "applied" | "ready" | "unavailable" | "pending" | "saved" | "active";

/** The current look has a source of its own. */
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
  /** Of the file that was picked, or is stored. */
  fileName?: string;
  fileBytes?: number;
  /** The file in its text form; "" while it isn't loaded. */
  themeFile?: string;
  previewPath?: string;
  /** A picture as a data address, or "". */
  previewDataUrl?: string;
  /** Why it can't be used; "" when it can. */
  unavailableReason?: string;
}

const NO_ACTIONS: ThemeEntryActions = {
  ...{ preview: false, apply: false, export: false, save: false },
  ...{ update: false, rename: false, delete: false, revert: false },
};

/** These actions and no others. */
export function allowActions(...names: (keyof ThemeEntryActions)[]): ThemeEntryActions {
  return { ...NO_ACTIONS, ...Object.fromEntries(names.map((name) => [name, true])) };
}

/** Any value as one line of text, so many characters long at most. */
export function cleanTo(value: unknown, max: number): string {
  return cleanThemeText(value ? String(value) : "", max);
}

/** The id under which settings and schedules name a theme: "Space Suit" becomes "space-suit". */
export function themeIdOf(value: unknown): string {
  const letters = String(value ?? "")
    .trim()
    .toLowerCase()
    .replace(/[^a-z\d-]+/g, "-");
  return codePointSlice(letters.replace(/^-+|-+$/g, ""), 64);
}

/** The known targets of a list, or of a text with commas. */
export function readTargets(value: unknown, ifNone: readonly ThemeTarget[]): ThemeTarget[] {
  const words = (Array.isArray(value) ? value : cleanTo(value, 120).split(",")).map(themeIdOf);
  const targets = THEME_TARGETS.filter((target) => words.includes(target));
  targets.sort((one, other) => words.indexOf(one) - words.indexOf(other));
  return targets.length ? targets : [...ifNone];
}

/** The first tags of a list; a text is one tag. */
export function readTags(value: unknown, max: number): string[] {
  const tags = Array.isArray(value) ? value : [value];
  return tags
    .map((tag) => cleanTo(tag, 40))
    .filter(Boolean)
    .slice(0, max);
}
