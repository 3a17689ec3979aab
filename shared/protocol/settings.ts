/**
 * Everything that people may choose for their account. A further setting is one line of the table below: its procedure,
 * its events, its place in the settings record and the check of its values follow from that.
 */

import { answers } from "./answer.ts";
import {
  color,
  type Field,
  itemOrNone,
  language,
  oneOf,
  onOff,
  optional,
  text,
  type ValueOf,
  wholeUpTo,
} from "./fields.ts";
import { type Caller, writes } from "./procedure.ts";
import { THEME_SOURCES } from "./theme-sources.ts";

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
  /** The procedure that saves it, together with others, where that isn't one of its own. */
  readonly savedBy?: DisplayProcedure;
  /** It comes with the first steps or an invitation: a procedure of `onboarding.ts` saves it. */
  readonly isStep?: true;
  /** Its area has a procedure for it that does more than save it. */
  readonly ofArea?: true;
}

/** They post a setting's name beside its value, and answer with the complete settings. */
export const DISPLAY_PROCEDURES = [
  "displaySetting",
  "backgroundBrightness",
  "stackBrightness",
  "backgroundBlur",
  "mixBlendMode",
  "background_image",
] as const;
export type DisplayProcedure = (typeof DISPLAY_PROCEDURES)[number];

/** How the lists may mix with the picture behind them, in the rows in which people choose. */
export const BLEND_MODES = [
  ["color-burn", "color-dodge", "darken"],
  ["difference", "exclusion", "hard-light"],
  ["lighten", "luminosity", "multiply"],
  ["overlay", "screen", "soft-light"],
] as const;

/** In percent; 100 is the picture, or the list, as it is. */
const brightness = wholeUpTo(300);

const encryptionChoice = { group: "config", value: oneOf(["standard", "e2ee"]), isStep: true } as const;
/** Switches that somebody has turned without going on yet. */
const privacyDraft = { group: "config", value: oneOf(["0", "1"]), isStep: true } as const;

export const SETTINGS = {
  language: { group: "config", value: language },
  /** Visitors choose this and the next one for their own account, also on a collection's page. */
  javascriptBookmarksEnabled: { group: "config", value: onOff, by: ["owner", "visitor"] },
  javascriptPublicCollectionBookmarksEnabled: { group: "config", value: onOff, by: ["owner", "visitor"] },
  /** Whether the server may read the pages behind links. It may, unless this was turned off. */
  proxy: { group: "config", value: onOff },
  /** Whether films and music play where they were saved. Their makers learn who watches. */
  mediaEmbed: { group: "config", value: onOff, ofArea: true },
  /** Whose players may load: the JSON text of `epoch`, `choices` and `allowFuture` of a `WidgetConsentState`. */
  mediaEmbedConsent: { group: "config", value: text(2000), ofArea: true },
  /** Which of `proxy` and `mediaEmbed` were turned off for a key. They come back with its end. */
  offForEncryption: { group: "config", value: text(40) },
  /** How the player goes through what was searched for. */
  mediaSearchContinue: { group: "config", value: onOff, standard: 1 },
  mediaSearchShuffle: { group: "config", value: onOff },
  mediaSearchLoop: { group: "config", value: onOff },
  /** A key of `EMOJI_TAGS`: the tag that the player's button puts on what plays. */
  mediaPlayerTag: { group: "ui", value: text(24) },
  /** Whether a click on a link also opens its address. */
  autoOpenBookmark: { group: "config", value: onOff },
  /** Whether links offer to remind people of them. */
  reminders: { group: "config", value: onOff, standard: 1 },
  openLinksInNewTab: { group: "config", value: onOff, standard: 1 },
  /** Whether removing several selected items at once is asked about. */
  selectionSafeguard: { group: "config", value: onOff, standard: 1 },
  /** Whether removing a folder with something in it is asked about. */
  notEmptyFolderSafeguard: { group: "config", value: onOff },
  /** Whether a row that was dragged elsewhere is asked about. */
  moveConfirmation: { group: "config", value: onOff },
  /** Whether the account's first steps are behind it. 0 from its registration on, and nothing for accounts that never had any. */
  onboarded: { group: "config", value: onOff },
  /** How far they are, and what was chosen in them until now. */
  onboarding_step: { group: "config", value: oneOf(["encryption", "privacy", "theme", "done"]), isStep: true },
  onboarding_encryption_choice: encryptionChoice,
  onboarding_encryption: encryptionChoice,
  onboarding_privacy_proxy: privacyDraft,
  onboarding_privacy_mediaEmbed: privacyDraft,
  onboarding_privacy_javascriptBookmarksEnabled: privacyDraft,
  onboarding_privacy_javascriptPublicCollectionBookmarksEnabled: privacyDraft,
  onboarding_privacy_reminders: privacyDraft,
  /** Somebody has chosen how to start. Whoever posts no value says that. */
  starting_choices_dismiss: { group: "config", value: optional(onOff) },
  /** What somebody has answered when they were told of the browser extension. */
  extension_recommendation: { group: "config", value: oneOf(["accept", "decline"]), isStep: true },
  /** Whether nobody wants to be told of what is new. */
  never_show_new_features: { group: "config", value: onOff, isStep: true },
  /** Whether the account wants to hear of news by mail. */
  newsletter: { group: "config", value: onOff },
  /** Whether the account's new passwords have to be longer. */
  strongPassword: { group: "security", value: onOff },
  /** Somebody has decided whether the account is encrypted; its key says how. */
  encryptionChosen: { group: "security", value: onOff },
  /** Whether a password alone doesn't sign in: a code that is mailed has to follow. */
  twoFactor: { group: "security", value: onOff },
  /** Whether nothing moves by itself, whatever `motionPreference` says. */
  reducedMotion: { group: "extension", value: onOff },
  /** Whether the browser extension opens with the folder that it remembers. */
  reopenStartFolder: { group: "extension", value: onOff },
  /** The quick bar has been opened. Whoever posts no value says that. */
  quick_bar_opened: { group: "config", value: optional(onOff) },
  /** Whether the lists stay in view while the page scrolls: otherwise a folder far down a long list opens out of sight. */
  sticky_toggle: { group: "ui", value: onOff, standard: 1 },
  /** The item that opens with the account. */
  pinnedFolder: { group: "ui", value: itemOrNone },
  /** 0 follows the system, 1 is reduced, 2 is full. */
  motionPreference: { group: "display", value: wholeUpTo(2) },
  /** Of the page: "" is dark. */
  brightness: { group: "display", value: oneOf(["", "dim", "light"]) },
  /** Whether the picture behind the lists moves. */
  backgroundMotion: { group: "display", value: onOff },
  backgroundBrightness: { group: "display", value: brightness, savedBy: "backgroundBrightness" },
  stackBrightness: { group: "display", value: brightness, savedBy: "stackBrightness" },
  /** In pixels. */
  backgroundBlur: { group: "display", value: wholeUpTo(49), savedBy: "backgroundBlur" },
  mixBlendMode: { group: "display", value: oneOf(["off", ...BLEND_MODES.flat()]), savedBy: "mixBlendMode" },
  /** Whether the lists have a colour of their own, and which. */
  stackBackgroundEnabled: { group: "display", value: onOff, savedBy: "displaySetting" },
  stackBackgroundColor: { group: "display", value: color, savedBy: "displaySetting" },
  /** In percent; 100 lets nothing shine through. */
  stackBackgroundOpacity: { group: "display", value: wholeUpTo(100), savedBy: "displaySetting" },
  /** The JSON text of a `BackgroundPicture`; "" for none. */
  "background-image": { group: "display", value: text(8000), savedBy: "background_image" },
  stackTextEnabled: { group: "display", value: onOff, savedBy: "displaySetting" },
  stackTextColor: { group: "display", value: color, savedBy: "displaySetting" },
  /** The texts outside of the lists. */
  backgroundTextEnabled: { group: "display", value: onOff, savedBy: "displaySetting" },
  backgroundTextColor: { group: "display", value: color, savedBy: "displaySetting" },
  /** Which theme the look comes from. Themes that somebody has changed since are "customized" and have no id. */
  selectedThemeSource: { group: "themes", value: oneOf(THEME_SOURCES), ofArea: true },
  selectedThemeId: { group: "themes", value: text(80), ofArea: true },
  /** The JSON text of the times at which other themes take over. */
  themeSchedule: { group: "themes", value: text(20_000), ofArea: true },
  /** The first one of an account, which it has while nothing says where its look comes from. */
  firstRunThemeId: { group: "themes", value: text(80), ofArea: true },
  /** Somebody has chosen the account's first theme, or wants none. */
  firstRunCompleted: { group: "themes", value: onOff, ofArea: true },
} as const satisfies Record<string, Setting>;

export type SettingName = keyof typeof SETTINGS;
export type SettingValue<Name extends SettingName> = ValueOf<(typeof SETTINGS)[Name]["value"]>;

/** A choice that was made. */
export type SettingEvent = {
  [Name in SettingName]: { table: "settings"; event_action: "edit"; key: Name; value: SettingValue<Name> };
}[SettingName];

/** The settings with a procedure of their name that takes nothing but the `value`. */
export type PlainSetting = {
  [Name in SettingName]: (typeof SETTINGS)[Name] extends
    | { savedBy: DisplayProcedure }
    | { isStep: true }
    | { ofArea: true }
    ? never
    : Name;
}[SettingName];

/** Whether a setting has a procedure of its name that takes nothing but the `value`. */
export function isPlainSetting(name: SettingName): name is PlainSetting {
  const { isStep, ofArea, savedBy }: Setting = SETTINGS[name];
  return !isStep && !ofArea && !savedBy;
}

type PlainProcedure<Name extends PlainSetting> = ReturnType<
  typeof writes<"owner", { value: (typeof SETTINGS)[Name]["value"] }>
>;

/** `value` is read as the setting's own line says. */
function displayProcedure(procedure: DisplayProcedure) {
  const names = Object.entries<Setting>(SETTINGS).flatMap(([name, { savedBy }]) =>
    savedBy === procedure ? [name as DisplaySetting] : [],
  );
  const fields = { scene: oneOf(["display"]), key: oneOf(names), value: text() };
  return writes(["owner"], fields, answers<{ settings: AccountSettings }>());
}
export type DisplaySetting = {
  [Name in SettingName]: (typeof SETTINGS)[Name] extends { savedBy: DisplayProcedure } ? Name : never;
}[SettingName];

const entries = Object.entries<Setting>(SETTINGS).filter(([name]) => isPlainSetting(name as SettingName));

/** What saves the settings: one procedure each, apart from those for the look of the page. */
export const settings = {
  ...Object.fromEntries(entries.map(([name, { by = ["owner"] as const, value }]) => [name, writes(by, { value })])),
  ...Object.fromEntries(DISPLAY_PROCEDURES.map((name) => [name, displayProcedure(name)])),
} as { [Name in PlainSetting]: PlainProcedure<Name> } & {
  [Name in DisplayProcedure]: ReturnType<typeof displayProcedure>;
};
