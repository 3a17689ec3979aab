/**
 * The theme library: the current look, a theme from a file, the built-in themes and those saved in the account, all as
 * entries of the same type. The settings page owns the state created here, and changes it.
 */
import { MAX_USER_THEMES } from "../../../shared/protocol/index.ts";
import { isPlainObject, type ThemeFileImportResult, type ThemeImportResult } from "../file/index.ts";
import {
  COMMON_TARGETS,
  type CuratedThemeEntry,
  type CuratedThemeGroup,
  type CuratedThemeManifest,
  loadCuratedThemeManifest,
  normalizeCuratedThemeManifest,
} from "./catalog.ts";
import {
  allowActions,
  CURRENT_LOOK,
  cleanLine,
  readTags,
  readTargets,
  type ThemeEntrySource,
  type ThemeEntryState,
  type ThemeLibraryEntry,
  type ThemePrivacy,
  type ThemeTarget,
  themeIdOf,
} from "./entry.ts";

/** The maximum number of themes saved in an account */
export const SAVED_THEME_LIMIT = MAX_USER_THEMES;
/** The id of the theme that was last read from a file */
export const IMPORTED_THEME_ID = "imported";
/** In English. The settings page recognizes this text and translates it. */
export const SAVED_THEME_DESCRIPTION = "Private saved theme.";
const LIBRARY_UNAVAILABLE_REASON = "User-saved themes are waiting for the storage phase.";

const IMPORT_TARGETS: readonly ThemeTarget[] = ["web", "desktop", "extension"];
const SAVED_THEME_NAME = "Saved Theme";

export type LibraryStatus = "loading" | "ready" | "empty" | "error";

/** The selected entry */
export interface LibrarySelection {
  source: ThemeEntrySource;
  id: string;
}

export interface ThemeLibraryState {
  status: LibraryStatus;
  error: string;
  selected: LibrarySelection;
  /** The current look */
  current: ThemeLibraryEntry;
  /** The theme that was last read from a file */
  imported: ThemeLibraryEntry | null;
  curated: {
    status: LibraryStatus;
    themes: CuratedThemeEntry[];
    manifest: CuratedThemeManifest;
    groups: CuratedThemeGroup[];
    defaultThemeId: string;
    firstRunThemeId: string;
  };
  userSaved: {
    status: LibraryStatus;
    themes: ThemeLibraryEntry[];
    actions: { save: boolean; update: boolean; rename: boolean; delete: boolean };
  };
  disabled: boolean;
  unavailableReason: string;
}

export interface ThemeLibraryOptions {
  curatedManifest?: CuratedThemeManifest;
  /** The records of the built-in themes, if there is no manifest */
  curatedThemes?: readonly unknown[];
  status?: LibraryStatus;
  error?: string;
  selected?: LibrarySelection;
  imported?: ThemeLibraryEntry | null;
  /** Records as the server lists them */
  userSavedThemes?: readonly unknown[];
  disabled?: boolean;
  unavailableReason?: string;
  /** Whether the current look comes from a theme that was just applied */
  isApplied?: boolean;
}

/** What is known about a theme saved in the account */
export interface RawSavedTheme {
  id?: unknown;
  name?: unknown;
  description?: unknown;
  fileName?: unknown;
  fileBytes?: unknown;
  themeFile?: unknown;
  previewPath?: unknown;
  previewDataUrl?: unknown;
  attribution?: unknown;
  compatibility?: unknown;
  tags?: unknown;
  storage?: ThemePrivacy["storage"];
  state?: ThemeEntryState;
}

/** An entry for a saved theme. Its file and picture are known, or "". */
export type SavedThemeEntry = ThemeLibraryEntry &
  Required<Pick<ThemeLibraryEntry, "fileName" | "fileBytes" | "themeFile" | "previewPath" | "previewDataUrl">>;

export interface SavedThemeLimit {
  /** Whether another one can be saved */
  ok: boolean;
  count: number;
  limit: number;
  /** For reports, in English */
  message: string;
}

const textOf = (value: unknown): string => (typeof value === "string" ? value : "");
const isEntry = <Entry>(entry: Entry | null | undefined): entry is Entry => Boolean(entry);

function currentLook(isApplied: boolean): ThemeLibraryEntry {
  return {
    id: "current",
    source: CURRENT_LOOK,
    name: "Current look",
    description: "The look of this account as it is now.",
    metadata: { attribution: "", compatibility: [...COMMON_TARGETS], tags: [] },
    privacy: { scope: "private", storage: "current" },
    state: isApplied ? "applied" : "current",
    actions: allowActions("export"),
  };
}

/** Creates the initial state of the settings page. */
export function createThemeLibraryState(options: ThemeLibraryOptions = {}): ThemeLibraryState {
  const { curatedThemes = [], status = "ready", userSavedThemes = [] } = options;
  const manifest = options.curatedManifest ?? normalizeCuratedThemeManifest({ themes: curatedThemes });
  const { defaultThemeId, firstRunThemeId, groups, themes } = manifest;
  const statusOf = (list: readonly unknown[]): LibraryStatus => (list.length ? "ready" : "empty");
  const saved = userSavedThemes.map((theme) => normalizeSavedThemeEntry(isPlainObject(theme) ? theme : {}));
  return {
    status,
    error: options.error ?? "",
    selected: options.selected ?? { source: CURRENT_LOOK, id: "current" },
    current: currentLook(options.isApplied ?? false),
    imported: options.imported ?? null,
    curated: {
      status: status === "loading" ? status : statusOf(themes),
      ...{ themes, manifest, groups, defaultThemeId, firstRunThemeId },
    },
    userSaved: {
      status: statusOf(userSavedThemes),
      themes: saved.filter(isEntry).slice(0, SAVED_THEME_LIMIT),
      actions: { save: false, update: false, rename: false, delete: false },
    },
    disabled: options.disabled === true,
    unavailableReason: options.unavailableReason || LIBRARY_UNAVAILABLE_REASON,
  };
}

/** The same, including the built-in themes */
export async function loadThemeLibraryState(fetchFile?: typeof fetch): Promise<ThemeLibraryState> {
  return createThemeLibraryState({ curatedManifest: await loadCuratedThemeManifest(fetchFile) });
}

/** The entry for a theme that was read from a file; null if reading has failed */
export function createImportedThemeEntry(
  result: ThemeFileImportResult | ThemeImportResult | null | undefined,
  file?: { name: string } | null,
): ThemeLibraryEntry | null {
  const theme = result?.pendingTheme;
  if (!theme) return null;
  const preview = theme.theme.assets?.preview;
  const hasPicture = preview?.encoding === "base64" && preview.mediaType && preview.data;
  return {
    id: IMPORTED_THEME_ID,
    source: "imported",
    name: cleanLine(theme.name || file?.name || "Imported Theme", 80),
    description: cleanLine(theme.description || "A theme from a file.", 160),
    fileName: file?.name ?? "",
    previewDataUrl: hasPicture ? `data:${preview.mediaType};base64,${preview.data}` : "",
    metadata: { attribution: "", compatibility: [...IMPORT_TARGETS], tags: [] },
    privacy: { scope: "private", storage: "import" },
    state: "pending",
    actions: allowActions("preview", "apply", "revert"),
  };
}

/** The entry for a saved theme; null if it has no valid id */
export function normalizeSavedThemeEntry(raw: RawSavedTheme = {}): SavedThemeEntry | null {
  const name = cleanLine(raw.name || SAVED_THEME_NAME, 64);
  const id = themeIdOf(raw.id || name || "saved-theme");
  if (!id) return null;
  return {
    id,
    source: "user-saved",
    name: name || SAVED_THEME_NAME,
    description: cleanLine(raw.description || SAVED_THEME_DESCRIPTION, 160),
    fileName: cleanLine(raw.fileName || `${id}.dnv`, 120),
    fileBytes: Number(raw.fileBytes) || 0,
    themeFile: textOf(raw.themeFile),
    previewPath: cleanLine(raw.previewPath, 160),
    previewDataUrl: textOf(raw.previewDataUrl),
    metadata: {
      attribution: cleanLine(raw.attribution, 160),
      compatibility: readTargets(raw.compatibility, raw.compatibility ? IMPORT_TARGETS : COMMON_TARGETS),
      tags: readTags(raw.tags || "private", 6),
    },
    privacy: { scope: "private", storage: raw.storage ?? "device" },
    state: raw.state ?? "saved",
    actions: allowActions("preview", "apply", "export", "update", "rename", "delete"),
  };
}

type SavedList = readonly (ThemeLibraryEntry | null | undefined)[] | null | undefined;

/** Adds a theme to the list, or replaces the one with the same id. A full list stays unchanged. */
export function upsertSavedThemeEntry(list: SavedList, raw: RawSavedTheme): ThemeLibraryEntry[] {
  const entries = (list ?? []).filter(isEntry);
  const entry = normalizeSavedThemeEntry(raw);
  if (!entry) return entries;
  if (entries.some(({ id }) => id === entry.id)) {
    return entries.map((each) => (each.id === entry.id ? entry : each)).slice(0, SAVED_THEME_LIMIT);
  }
  return entries.length < SAVED_THEME_LIMIT ? [...entries, entry] : entries;
}

/** Renames a theme in the list. An empty name changes nothing. */
export function renameSavedThemeEntry(list: SavedList, id: string, name: unknown): ThemeLibraryEntry[] {
  const entries = (list ?? []).filter(isEntry);
  const newName = cleanLine(name, 64);
  return newName ? entries.map((entry) => (entry.id === id ? { ...entry, name: newName } : entry)) : entries;
}

/** Whether the account can save another theme */
export function checkSavedThemeLimit(list: readonly unknown[] | null | undefined): SavedThemeLimit {
  const count = list?.length ?? 0;
  const message = `${count} of ${SAVED_THEME_LIMIT} private themes are saved.`;
  return { ok: count < SAVED_THEME_LIMIT, count, limit: SAVED_THEME_LIMIT, message };
}
