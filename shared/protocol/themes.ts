/** Looks that people choose as a whole: which theme holds, when another one takes over, and the themes that they keep. */
import { answers } from "./answer.ts";
import type { BackgroundPicture } from "./backgrounds.ts";
import type { CollectionSettings } from "./collection-settings.ts";
import { flag, json, oneOf, text } from "./fields.ts";
import { reads, writes } from "./procedure.ts";
import type { AccountSettings } from "./settings.ts";
import { THEME_SOURCES } from "./theme-sources.ts";

/** How the first choice of a theme has ended. */
export const FIRST_THEME_OUTCOMES = ["persisted", "skipped"] as const;

/** So many themes an account may keep. */
export const MAX_USER_THEMES = 12;

/** A theme that an account keeps, without its file. */
export interface UserThemeRecord {
  /** From "a" to "z", "0" to "9" and "-", at most 64. */
  id: string;
  /** As its owner has written it. */
  name: string;
  description: string;
  /** Of the stored file. */
  fileName: string;
  fileBytes: number;
  /** A small picture, as a data address; "" for none. */
  previewDataUrl: string;
}

/** All themes that an account keeps. */
export interface UserThemeManifestRecord {
  version: number;
  /** The time of the last change, after ISO 8601; "" while there was none. */
  updatedAt: string;
  themes: UserThemeRecord[];
}

const owner = ["owner"] as const;
const administrator = ["administrator"] as const;

/** Whether the page has themes at all. */
const page = { theme_system_enabled: flag };
const themeId = text(80);
/** The JSON text of an embedded picture, as theme files hold it. */
const asset = json;

interface Stored {
  /** Its `id` is the SHA-256 of the picture, in hexadecimal digits: so pages know what is stored already. */
  background: BackgroundPicture;
}

export const themes = {
  /** Says where the account's look comes from. What somebody has chosen by hand has no id. */
  theme_selection_save: writes(owner, { ...page, theme_source: oneOf(THEME_SOURCES), theme_id: themeId }),
  /** `schedule` is the JSON text of the whole schedule. Other windows get it with an event "theme_schedule". */
  theme_schedule_save: writes(owner, { ...page, schedule: json }, answers<{ settings: AccountSettings }>()),
  /** The first theme was chosen, or nobody wants one: it isn't asked for again. */
  theme_first_run_complete: writes(
    owner,
    { ...page, theme_id: themeId, status: oneOf(FIRST_THEME_OUTCOMES) },
    answers<{ settings: AccountSettings }>(),
  ),
  /** Stores a picture without putting it anywhere. */
  theme_background_import: writes(owner, { ...page, asset }, answers<Stored>()),

  web_feed_theme_background_import: writes(administrator, { ...page, asset }, answers<Stored>()),
  /** Changes a collection's look at once. `display_set` is a JSON record, `display_delete` a JSON list of names. */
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

/** The themes that an account keeps. Each change is an event "user_theme_manifest" with the whole manifest. */
export const userThemes = {
  user_theme_list: reads(owner, page, answers<{ manifest: UserThemeManifestRecord }>()),
  /** A theme with the same id is replaced. `theme_file` is the text form of the file. */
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
