/**
 * Everything that people may choose for their account. A further setting is one line of the table below: its procedure,
 * its events, its place in the settings record and the check of its values follow from that.
 */
import { type Field, itemOrNone, language, onOff, optional, type ValueOf } from "./fields.ts";
import { type Caller, writes } from "./procedure.ts";

/** The account's settings, in groups; `_modified` holds the time of each choice in the same groups. */
export interface AccountSettings {
  config: Record<string, unknown>;
  display: Record<string, unknown>;
  ui: Record<string, unknown>;
  security: Record<string, unknown>;
  themes: Record<string, unknown>;
  media: Record<string, unknown>;
  extension: Record<string, unknown>;
  onboard: Record<string, unknown>;
  kiosk: Record<string, unknown>;
  branding: Record<string, unknown>;
  quick_bar_origin: Record<string, unknown>;
  _modified: Record<string, Record<string, unknown>>;
}
export type SettingGroup = Exclude<keyof AccountSettings, "_modified">;

export interface Setting {
  /** Where the settings record has its entry. */
  readonly group: SettingGroup;
  /** Which values there are. */
  readonly value: Field;
  /** What the record says until somebody chooses. Without it the record says nothing, and whoever reads it decides. */
  readonly standard?: unknown;
  /** Who may choose, where that isn't the account's owner alone. */
  readonly by?: readonly Exclude<Caller, "anybody" | "signedIn">[];
}

export const SETTINGS = {
  language: { group: "config", value: language },
  javascriptBookmarksEnabled: { group: "config", value: onOff },
  /** A visitor's own choice, also where it is made on a collection's page. */
  javascriptPublicCollectionBookmarksEnabled: { group: "config", value: onOff, by: ["owner", "visitor"] },
  /** Whether the server may read the pages behind links. It may, unless this was turned off. */
  proxy: { group: "config", value: onOff },
  /** Whether moves of items ask first. They don't, unless this was turned on. */
  moveConfirmation: { group: "config", value: onOff },
  /** Whether deleting a selection asks for a typed word. It does, unless this was turned off. */
  selectionSafeguard: { group: "config", value: onOff },
  /** The quick bar has been opened. Whoever posts no value says that. */
  quick_bar_opened: { group: "config", value: optional(onOff) },
  /** Whether the lists stay in view while the page scrolls: otherwise a folder far down a long list opens out of sight. */
  sticky_toggle: { group: "ui", value: onOff, standard: 1 },
  /** The item that opens with the account. */
  pinnedFolder: { group: "ui", value: itemOrNone },
} as const satisfies Record<string, Setting>;

export type SettingName = keyof typeof SETTINGS;
export type SettingValue<Name extends SettingName> = ValueOf<(typeof SETTINGS)[Name]["value"]>;

/** A choice that was made. */
export type SettingEvent = {
  [Name in SettingName]: { table: "settings"; event_action: "edit"; key: Name; value: SettingValue<Name> };
}[SettingName];

type SettingProcedure<Name extends SettingName> = ReturnType<
  typeof writes<"owner", { value: (typeof SETTINGS)[Name]["value"] }>
>;

/** One procedure a setting, which has its name and takes its `value`. */
export const settings = Object.fromEntries(
  Object.entries<Setting>(SETTINGS).map(([name, { by = ["owner"] as const, value }]) => [name, writes(by, { value })]),
) as { [Name in SettingName]: SettingProcedure<Name> };
