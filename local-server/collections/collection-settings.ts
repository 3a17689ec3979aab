/** The settings of a public collection, in the same groups as those of an account and two additional ones */
import { type CollectionScene, type CollectionSettings, collectionField } from "../../shared/protocol/index.ts";
import type { Collection } from "../access/index.ts";
import { type CollectionCall, type Handlers, malformed, readField } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { storePicture } from "../pictures/index.ts";
import { emptyGroups } from "../settings/index.ts";
import { type Change, write } from "../write/index.ts";

/** A collection's settings, including who may see it in "access" */
export function readCollectionSettings(database: Database, { id }: Pick<Collection, "id">): CollectionSettings {
  const settings: CollectionSettings = { ...emptyGroups(), access: {}, options: {}, _modified: {} };
  const rows = database.all<{ category: CollectionScene; name: string; value: string }>(
    "SELECT category, name, value FROM collection_setting WHERE collection = ?",
    id,
  );
  // Newer versions may have stored groups that don't exist here.
  for (const { category, name, value } of rows) if (settings[category]) settings[category][name] = JSON.parse(value);
  const hasPassword = database.one("SELECT 1 FROM collection WHERE id = ? AND kiosk_password <> ''", id);
  if (hasPassword) settings.kiosk["passwordSet"] = "true";
  return settings;
}

/**
 * The settings of the collection whose page has sent the request. Read again for a repeated request, because others may
 * have changed them since.
 */
export function settingsOf({ database, visit }: CollectionCall): CollectionSettings {
  return readCollectionSettings(database, visit.collection);
}

/** Stores a setting of a collection. */
export function saveCollectionSetting(
  { database }: Change,
  collection: Collection,
  scene: CollectionScene | "themes",
  key: string,
  value: unknown,
) {
  database.run(
    `INSERT INTO collection_setting (collection, category, name, value) VALUES (?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET value = excluded.value`,
    collection.id,
    scene,
    key,
    JSON.stringify(value),
  );
}

export const collectionSettingProcedures = {
  web_feed_setting({ key, scene, value: posted }, call) {
    const field = collectionField(scene, key);
    if (!field) throw malformed();
    const value = readField(posted, field);
    const answer = write(call, (change) => {
      saveCollectionSetting(change, call.visit.collection, scene, key, value);
      return {};
    });
    return { ...answer, settings: settingsOf(call) };
  },

  web_feed_logo({ file }, call) {
    return write(call, (change) => {
      const icon = storePicture(change.database, file);
      saveCollectionSetting(change, call.visit.collection, "branding", "logo", icon);
      return { icon };
    });
  },

  async web_feed_kiosk_password({ password }, call) {
    const hashed = password && (await call.passwords.hash(password));
    const answer = write(call, ({ database }) => {
      database.run("UPDATE collection SET kiosk_password = ? WHERE id = ?", hashed, call.visit.collection.id);
      return {};
    });
    return { ...answer, settings: settingsOf(call) };
  },

  web_feed_remove_setting({ key, scene }, call) {
    const answer = write(call, ({ database }) => {
      database.run(
        "DELETE FROM collection_setting WHERE collection = ? AND category = ? AND name = ?",
        call.visit.collection.id,
        scene,
        key,
      );
      return {};
    });
    return { ...answer, settings: settingsOf(call) };
  },
} satisfies Partial<Handlers>;
