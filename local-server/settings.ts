/** The account's settings: one table of single choices, which pages get as one record in groups. */
import { normalizeLanguageCode } from "../shared/language/index.ts";
import { type AccountSettings, type NewEvent, SETTINGS, type SettingName } from "../shared/protocol/index.ts";
import { type Handler, type Handlers, malformed, wholeNumber } from "./call.ts";
import type { Database } from "./database.ts";
import { requireItem } from "./tree.ts";
import { type Change, write } from "./write.ts";

/** All groups of a settings record, without any choice in them. */
export function emptyGroups(): Omit<AccountSettings, "_modified"> {
  return {
    config: {},
    display: {},
    ui: {},
    security: {},
    themes: {},
    media: {},
    extension: {},
    onboard: {},
    kiosk: {},
    branding: {},
    quick_bar_origin: {},
  };
}

/** The complete settings record of an account, with what holds until somebody chooses. */
export function readSettings(database: Database, account: number): AccountSettings {
  const settings: AccountSettings = { ...emptyGroups(), _modified: { ...emptyGroups() } };
  // Lists stay in view: a folder that is opened far down a long list would otherwise show its own list out of sight.
  settings.ui["sticky_toggle"] = 1;
  const rows = database.all<{ category: keyof AccountSettings; name: string; value: string; modified: number }>(
    "SELECT category, name, value, modified FROM setting WHERE account = ?",
    account,
  );
  for (const { category, name, value, modified } of rows) {
    settings[category][name] = JSON.parse(value);
    settings._modified[category]![name] = modified;
  }
  return settings;
}

/** One setting's value, or nothing when it was never chosen. */
export function readSetting(
  database: Database,
  account: number,
  category: Exclude<keyof AccountSettings, "_modified">,
  name: string,
): unknown {
  const row = database.one<{ value: string }>(
    "SELECT value FROM setting WHERE account = ? AND category = ? AND name = ?",
    account,
    category,
    name,
  );
  return row && JSON.parse(row.value);
}

/** Stores one setting and tells the account's other windows. */
export function saveSetting(change: Change, name: SettingName, value: unknown): void {
  change.database.run(
    `INSERT INTO setting (account, category, name, value, modified) VALUES (?, ?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET value = excluded.value, modified = excluded.modified`,
    change.account.id,
    SETTINGS[name].group,
    name,
    JSON.stringify(value),
    change.now,
  );
  change.log({ event_action: "edit", table: "settings", key: name, value } as NewEvent);
}

/** The procedure of one setting. `read` turns the posted text into the value, or refuses it. */
function setting(name: SettingName, read: (text: string | undefined, change: Change) => unknown): Handler<SettingName> {
  return (post, call) =>
    write(call, post, (change) => {
      saveSetting(change, name, read(post.value, change));
      return {};
    });
}

function onOrOff(text: string | undefined): 0 | 1 {
  if (text !== "0" && text !== "1") throw malformed();
  return text === "1" ? 1 : 0;
}

export const settingProcedures = {
  language: setting("language", (text) => {
    const code = normalizeLanguageCode(text);
    if (!code) throw malformed();
    return code;
  }),
  javascriptBookmarksEnabled: setting("javascriptBookmarksEnabled", onOrOff),
  javascriptPublicCollectionBookmarksEnabled: setting("javascriptPublicCollectionBookmarksEnabled", onOrOff),
  proxy: setting("proxy", onOrOff),
  sticky_toggle: setting("sticky_toggle", onOrOff),
  pinnedFolder: setting("pinnedFolder", (text, change) => {
    const id = wholeNumber(text);
    return id && requireItem(change, id).stack_id;
  }),
} satisfies Partial<Handlers>;
