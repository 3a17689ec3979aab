/** How a public collection presents itself: its settings, in the groups that an account's have. */
import type { AccountSettings, SettingGroup } from "../../shared/protocol/index.ts";
import type { Collection } from "../access/index.ts";
import type { Database } from "../database/index.ts";
import { emptyGroups } from "../settings/index.ts";

export type CollectionSettings = AccountSettings & { access: Record<string, unknown> };

/** A collection's settings, with who may see it in "access". */
export function readCollectionSettings(database: Database, { id, kiosk_password }: Collection): CollectionSettings {
  const settings: CollectionSettings = { ...emptyGroups(), access: {}, _modified: {} };
  const rows = database.all<{ category: SettingGroup | "access"; name: string; value: string }>(
    "SELECT category, name, value FROM collection_setting WHERE collection = ?",
    id,
  );
  for (const { category, name, value } of rows) settings[category][name] = JSON.parse(value);
  if (kiosk_password) settings.kiosk["passwordSet"] = "true";
  return settings;
}
