/** The account's settings, which pages receive as a record with groups. The table in the protocol defines them. */
import {
  type AccountSettings,
  DISPLAY_PROCEDURES,
  type DisplayProcedure,
  type DisplaySetting,
  isPlainSetting,
  type NewEvent,
  type PlainSetting,
  SETTINGS,
  type Setting,
  type SettingGroup,
  type SettingName,
  type SettingValue,
} from "../../shared/protocol/index.ts";
import { type AccountCall, type Handlers, readField } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { type Change, write } from "../write/index.ts";

const names = Object.keys(SETTINGS) as SettingName[];

/** All groups of a settings record, without any values */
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

/** The default value, as far as the server determines it */
function standardOf(name: SettingName): unknown {
  const setting: Setting = SETTINGS[name];
  return setting.standard;
}

/** The complete settings record of an account */
export function readSettings(database: Database, account: number): AccountSettings {
  const settings: AccountSettings = { ...emptyGroups(), _modified: { ...emptyGroups() } };
  for (const name of names) {
    const standard = standardOf(name);
    if (standard !== undefined) settings[SETTINGS[name].group][name] = standard;
  }
  // As chosen when the account was created
  settings.config["newsletter"] = database.one<{ newsletter: number }>(
    "SELECT newsletter FROM account WHERE id = ?",
    account,
  )?.newsletter;
  const rows = database.all<{ category: SettingGroup; name: string; value: string; modified: number }>(
    "SELECT category, name, value, modified FROM setting WHERE account = ?",
    account,
  );
  for (const { category, name, value, modified } of rows) {
    settings[category][name] = JSON.parse(value);
    settings._modified[category]![name] = modified;
  }
  return settings;
}

/** The current value of a setting; undefined if there is none */
export function readSetting<Name extends SettingName>(
  database: Database,
  account: number,
  name: Name,
): SettingValue<Name> | undefined {
  const row = database.one<{ value: string }>(
    "SELECT value FROM setting WHERE account = ? AND category = ? AND name = ?",
    account,
    SETTINGS[name].group,
    name,
  );
  return row ? JSON.parse(row.value) : (standardOf(name) as SettingValue<Name> | undefined);
}

/** Stores a setting without notifying anyone, for an account that isn't open yet. */
export function presetSetting<Name extends SettingName>(
  database: Database,
  account: number,
  name: Name,
  value: SettingValue<Name>,
  now: number,
): void {
  database.run(
    `INSERT INTO setting (account, category, name, value, modified) VALUES (?, ?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET value = excluded.value, modified = excluded.modified`,
    account,
    SETTINGS[name].group,
    name,
    JSON.stringify(value),
    now,
  );
}

/** Stores a setting and notifies the account's other windows. */
export function saveSetting<Name extends SettingName>(change: Change, name: Name, value: SettingValue<Name>): void {
  presetSetting(change.database, change.account.id, name, value, change.now);
  change.log({ event_action: "edit", table: "settings", key: name, value } as NewEvent);
}

function handlerOf<Name extends PlainSetting>(name: Name) {
  return ({ value }: { value?: SettingValue<Name> }, call: AccountCall) =>
    write(call, (change) => {
      // For some settings, the call itself is the value.
      saveSetting(change, name, value ?? (1 as SettingValue<Name>));
      return {};
    });
}

/** Saves one of the settings that share a procedure. */
function saveDisplay({ key, value }: { key: DisplaySetting; value: string }, call: AccountCall) {
  const setting = readField(value, SETTINGS[key].value) as SettingValue<DisplaySetting>;
  const answer = write(call, (change) => {
    saveSetting(change, key, setting);
    return {};
  });
  // Read again for a repeated request, because others may have changed them since.
  return { ...answer, settings: readSettings(call.database, call.account.id) };
}

const displayHandlers = DISPLAY_PROCEDURES.map((name) => [name, saveDisplay]);
const plainNames = names.filter(isPlainSetting);

/** Every setting has a procedure with its name, except those that share one. */
export const settingProcedures = Object.fromEntries([
  ...plainNames.map((name) => [name, handlerOf(name)]),
  ...displayHandlers,
]) as Pick<Handlers, PlainSetting | DisplayProcedure>;
