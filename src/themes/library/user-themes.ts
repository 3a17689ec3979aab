/** The themes saved in an account */
import type { Answer, UserThemeManifestRecord, UserThemeRecord } from "../../../shared/protocol/index.ts";
import { lang } from "../../core/texts/index.ts";
import { callNow, isRefused, ProcedureError, WriteRefused } from "../../server/requests/index.ts";
import { AppState, onAccountChange, themeSystemEnabled } from "../../server/state/index.ts";
import { isPlainObject } from "../file/index.ts";
import { normalizeSavedThemeEntry, type SavedThemeEntry } from "./library.ts";

/** All themes saved in an account, without their files */
export interface UserThemeManifest {
  version: number | string;
  /** The time of the last change as an ISO 8601 timestamp, or "" */
  updatedAt: string;
  themes: SavedThemeEntry[];
}

export interface UserThemeChange {
  theme: SavedThemeEntry | null;
  /** The complete new list */
  manifest: UserThemeManifest;
}

type StoredTheme = Partial<UserThemeRecord> & { themeFile?: string };

function entryOf(record: unknown): SavedThemeEntry | null {
  if (!isPlainObject(record) || !String(record["id"] ?? "").trim()) return null;
  return normalizeSavedThemeEntry({ ...(record as StoredTheme), storage: "account", state: "saved" });
}

/** Completes a list from any source. Themes without an id are left out. */
export function normalizeUserThemeManifest(raw?: unknown): UserThemeManifest {
  const { themes, updatedAt, version } = (isPlainObject(raw) ? raw : {}) as Partial<UserThemeManifestRecord>;
  return {
    version: version || 1,
    updatedAt: String(updatedAt ?? ""),
    themes: (Array.isArray(themes) ? themes : []).map(entryOf).filter((entry) => entry !== null),
  };
}

const FAILURE = "[[Your themes can’t be loaded right now. Please try again later. =thuoff]]";

/** The error for the user if a request had no usable answer */
function failureOf(error: unknown): unknown {
  if (error instanceof WriteRefused) return new Error(lang(error.answer.error || FAILURE), { cause: error });
  return error instanceof ProcedureError ? new Error(lang(FAILURE), { cause: error }) : error;
}

/** Waits for an answer. Rejects with a message for the user, even if reading the answer fails. */
async function answerOf<Reply extends object>(call: Promise<Reply>): Promise<Reply> {
  let answer: Reply;
  try {
    answer = await call;
  } catch (error) {
    throw failureOf(error);
  }
  if (isRefused(answer)) throw new Error(lang((answer as Answer).error || FAILURE));
  return answer;
}

const common = () => ({ sync: () => AppState.bookmarks.sync, theme_system_enabled: themeSystemEnabled() });
const CHANGE = { appliesEvents: true };

/** The themes saved in the account. `loadUserTheme` loads their files. */
export async function listUserThemes(): Promise<UserThemeManifest> {
  const { manifest } = await answerOf(callNow("user_theme_list", common()));
  return normalizeUserThemeManifest(manifest);
}

/** Saves a theme, replacing one with the same id. `themeFile` is the text form of its file. */
export async function saveUserTheme(
  entry: Pick<SavedThemeEntry, "id" | "name" | "themeFile"> & { previewDataUrl?: string },
): Promise<UserThemeChange> {
  const { id, name, previewDataUrl = "", themeFile } = entry;
  const post = { ...common(), theme_id: id, name, theme_file: themeFile, preview_data_url: previewDataUrl };
  const answer = await answerOf(callNow("user_theme_save", post, CHANGE));
  return { theme: entryOf(answer.theme), manifest: normalizeUserThemeManifest(answer.manifest) };
}

export async function renameUserTheme(id: string, name: string): Promise<UserThemeChange> {
  const answer = await answerOf(callNow("user_theme_rename", { ...common(), theme_id: id, name }, CHANGE));
  return { theme: entryOf(answer.theme), manifest: normalizeUserThemeManifest(answer.manifest) };
}

export async function deleteUserTheme(id: string): Promise<{ deletedThemeId: string; manifest: UserThemeManifest }> {
  const answer = await answerOf(callNow("user_theme_delete", { ...common(), theme_id: id }, CHANGE));
  return { deletedThemeId: answer.deleted_theme_id ?? id, manifest: normalizeUserThemeManifest(answer.manifest) };
}

/** A theme with its file, which is "" if the account has none */
export async function loadUserTheme(id: string): Promise<{ theme: SavedThemeEntry | null; themeFile: string }> {
  const answer = await answerOf(callNow("user_theme_load", { ...common(), theme_id: id }));
  const themeFile = answer.theme_file ?? "";
  const theme = entryOf(answer.theme);
  return { theme: theme && { ...theme, themeFile }, themeFile };
}

/** The list in an event of the account's log; null if it is invalid */
function readSyncedUserThemes(value: unknown): UserThemeManifest | null {
  let manifest = value;
  if (typeof value === "string" && value.trimStart().startsWith("{")) {
    try {
      manifest = JSON.parse(value);
    } catch (error) {
      console.warn("[Dovenix Theme] The list of saved themes can't be read.", error);
    }
  }
  return isPlainObject(manifest) ? normalizeUserThemeManifest(manifest) : null;
}

/** Calls back with each new list, from this window or another one, until the signal ends it. */
export function followUserThemes(follow: (manifest: UserThemeManifest) => void, signal: AbortSignal): void {
  const handleChange = ({ key, value }: { key: string; value: unknown }) => {
    const manifest = key === "user_theme_manifest" && readSyncedUserThemes(value);
    if (manifest) follow(manifest);
  };
  onAccountChange("themes", handleChange, signal);
}
