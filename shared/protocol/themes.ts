/** Themes: which one an account uses, the schedule that changes it, and the user's saved themes. */
import { answers } from "./answer.ts";
import type { BackgroundPicture } from "./backgrounds.ts";
import type { CollectionSettings } from "./collection-settings.ts";
import { flag, json, oneOf, text } from "./fields.ts";
import { reads, writes } from "./procedure.ts";
import type { AccountSettings } from "./settings.ts";
import { THEME_SOURCES } from "./theme-sources.ts";

/** The result of choosing the first theme */
const FIRST_THEME_OUTCOMES = ["persisted", "skipped"] as const;

/** The maximum number of saved themes per account */
export const MAX_USER_THEMES = 12;

/** A saved theme without its file */
export interface UserThemeRecord {
  /** "a" to "z", "0" to "9" and "-", at most 64 characters */
  id: string;
  /** The name as the owner has entered it */
  name: string;
  description: string;
  /** Of the stored file */
  fileName: string;
  fileBytes: number;
  /** A small preview as a data URL, or "" */
  previewDataUrl: string;
}

/** All saved themes of an account */
export interface UserThemeManifestRecord {
  version: number;
  /** The time of the last change in ISO 8601 format, or "" if there was none */
  updatedAt: string;
  themes: UserThemeRecord[];
}

const owner = ["owner"] as const;
const administrator = ["administrator"] as const;

/** Whether the page supports themes */
const page = { theme_system_enabled: flag };
const themeId = text(80);
/** An embedded picture as JSON, in the format of theme files */
const asset = json;

interface Stored {
  /** The `id` is the hexadecimal SHA-256 hash of the picture, so that pages know which pictures are already stored */
  background: BackgroundPicture;
}

export const themes = {
  /** Stores where the account's look comes from. A look that the user has made by hand has no id. */
  theme_selection_save: writes(owner, { ...page, theme_source: oneOf(THEME_SOURCES), theme_id: themeId }),
  /** `schedule` is the whole schedule as JSON. Other windows receive it in an event "theme_schedule". */
  theme_schedule_save: writes(owner, { ...page, schedule: json }, answers<{ settings: AccountSettings }>()),
  /** The user has chosen the first theme or skipped it, and isn't asked again. */
  theme_first_run_complete: writes(
    owner,
    { ...page, theme_id: themeId, status: oneOf(FIRST_THEME_OUTCOMES) },
    answers<{ settings: AccountSettings }>(),
  ),
  /** Stores a picture without using it. */
  theme_background_import: writes(owner, { ...page, asset }, answers<Stored>()),

  web_feed_theme_background_import: writes(administrator, { ...page, asset }, answers<Stored>()),
  /**
   * Changes the look of a collection in one step. `display_set` is a JSON object, `display_delete` a JSON list of
   * names.
   */
  web_feed_theme_apply: writes(
    administrator,
    { ...page, display_set: json, display_delete: json, theme_source: text(20), theme_id: themeId },
    answers<{ settings: CollectionSettings }>(),
  ),
  web_feed_theme_reset: writes(administrator, page, answers<{ settings: CollectionSettings }>()),
};

interface Changed {
  theme: UserThemeRecord;
  manifest: UserThemeManifestRecord;
}

/** The saved themes of an account. Each change causes an event "user_theme_manifest" with the whole manifest. */
export const userThemes = {
  user_theme_list: reads(owner, page, answers<{ manifest: UserThemeManifestRecord }>()),
  /** Replaces a theme with the same id. `theme_file` is the file as text. */
  user_theme_save: writes(
    owner,
    { ...page, theme_id: text(64), name: text(80), theme_file: text(14 * 1024 * 1024), preview_data_url: text(45_000) },
    answers<Changed>(),
  ),
  user_theme_rename: writes(owner, { ...page, theme_id: text(64), name: text(80) }, answers<Changed>()),
  user_theme_delete: writes(
    owner,
    { ...page, theme_id: text(64) },
    answers<{ deleted_theme_id: string; manifest: UserThemeManifestRecord }>(),
  ),
  user_theme_load: reads(
    owner,
    { ...page, theme_id: text(64) },
    answers<{ theme: UserThemeRecord; theme_file: string }>(),
  ),
};
