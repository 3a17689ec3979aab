/** Stores which theme an account or a collection uses, and the pictures that come with themes. */
import {
  type BackgroundPicture,
  collectionField,
  SHARED_LOOK,
  type SharedLook,
  type ThemeSource,
} from "../../shared/protocol/index.ts";
import { storeOwnPicture } from "../backgrounds/index.ts";
import { type AccountCall, type CollectionCall, type Handlers, malformed, Refusal, readField } from "../call/index.ts";
import { saveCollectionSetting, settingsOf } from "../collections/index.ts";
import { presetSetting, readSettings, saveSetting } from "../settings/index.ts";
import { type Change, write } from "../write/index.ts";

const PICTURE = "background-image";
/** Image formats that themes may contain */
const FORMATS = /\.(?:jpg|png|webp)$/;
/** Maximum length of the schedule as JSON */
const MAX_SCHEDULE_LENGTH = 20_000;

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** A look that the user has made by hand has no id; every other look has one. */
function requireSelection(source: ThemeSource, id: string): void {
  if (source === "customized" ? id : !/^[a-z\d-]{1,80}$/.test(id)) throw malformed();
}

function noPicture(): Refusal {
  return new Refusal({ error: "[[This picture can’t be used. =pic9h2]]", code: "no_picture" });
}

/**
 * Stores the picture of a theme, which is sent as in the theme's file. The size and format stated there are ignored.
 */
function importPicture(asset: unknown, call: AccountCall) {
  const data = isRecord(asset) ? asset["data"] : undefined;
  if (typeof data !== "string" || data.length % 4 || !/^[A-Za-z\d+/]+={0,2}$/.test(data)) throw noPicture();
  return write(call, (change): { background: BackgroundPicture } => {
    const background = storeOwnPicture(change, Buffer.from(data, "base64"));
    if (!FORMATS.test(background.full)) throw noPicture();
    return { background };
  });
}

function dropLook({ database }: Change, call: CollectionCall, keys: readonly string[]): void {
  database.run(
    `DELETE FROM collection_setting
     WHERE collection = ? AND category = 'display' AND name IN (SELECT value FROM json_each(?))`,
    call.visit.collection.id,
    JSON.stringify(keys),
  );
}

function isLook(key: unknown): key is SharedLook {
  return SHARED_LOOK.some((known) => known === key);
}

function nameTheme(change: Change, call: CollectionCall, source: string, id: string): void {
  saveCollectionSetting(change, call.visit.collection, "themes", "selectedThemeSource", source);
  saveCollectionSetting(change, call.visit.collection, "themes", "selectedThemeId", id);
}

export const themeProcedures = {
  theme_selection_save({ theme_id: id, theme_source: source }, call) {
    requireSelection(source, id);
    return write(call, (change) => {
      saveSetting(change, "selectedThemeSource", source);
      saveSetting(change, "selectedThemeId", id);
      return {};
    });
  },

  theme_schedule_save({ schedule }, call) {
    const text = JSON.stringify(schedule);
    if (!isRecord(schedule) || text.length > MAX_SCHEDULE_LENGTH) throw malformed();
    const answer = write(call, (change) => {
      presetSetting(change.database, change.account.id, "themeSchedule", text, change.now);
      change.log({ event_action: "edit", table: "users", key: "theme_schedule", value: text });
      return {};
    });
    return { ...answer, settings: readSettings(call.database, call.account.id) };
  },

  theme_first_run_complete({ theme_id: id }, call) {
    const answer = write(call, (change) => {
      if (id) presetSetting(change.database, change.account.id, "firstRunThemeId", id, change.now);
      saveSetting(change, "firstRunCompleted", 1);
      return {};
    });
    return { ...answer, settings: readSettings(call.database, call.account.id) };
  },

  theme_background_import: ({ asset }, call) => importPicture(asset, call),
  web_feed_theme_background_import: ({ asset }, call) => importPicture(asset, call),

  web_feed_theme_apply({ display_delete: dropped, display_set: chosen, theme_id: id, theme_source: source }, call) {
    if (!isRecord(chosen) || !Array.isArray(dropped) || !dropped.every(isLook)) throw malformed();
    const values = Object.entries(chosen).map(([key, value]) => {
      // The background picture has its own procedure.
      if (!isLook(key) || key === PICTURE) throw malformed();
      return [key, readField(String(value), collectionField("display", key)!)] as const;
    });
    const answer = write(call, (change) => {
      dropLook(change, call, dropped);
      for (const [key, value] of values) saveCollectionSetting(change, call.visit.collection, "display", key, value);
      if (source) nameTheme(change, call, source, id);
      return {};
    });
    return { ...answer, settings: settingsOf(call) };
  },

  web_feed_theme_reset(_fields, call) {
    const answer = write(call, (change) => {
      dropLook(change, call, SHARED_LOOK);
      nameTheme(change, call, "", "");
      return {};
    });
    return { ...answer, settings: settingsOf(call) };
  },
} satisfies Partial<Handlers>;
