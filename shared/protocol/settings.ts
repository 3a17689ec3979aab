/**
 * All settings of an account. To add one, add a line to the table below: its procedure, its events, its place in the
 * settings record and its validation follow from that.
 */
import { answers } from "./answer.ts";
import {
  color,
  type Field,
  integerUpTo,
  itemOrNone,
  language,
  oneOf,
  onOff,
  optional,
  text,
  type ValueOf,
} from "./fields.ts";
import { type Caller, writes } from "./procedure.ts";
import { THEME_SOURCES } from "./theme-sources.ts";

/** The account's settings, in groups. `_modified` contains the time of each change in the same groups. */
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
  /** The group in the settings record */
  readonly group: SettingGroup;
  /** The valid values */
  readonly value: Field;
  /** The default value in the record. Without it, the record has no entry, and the code that reads it decides. */
  readonly standard?: unknown;
  /** Who may change it, if not only the account's owner */
  readonly by?: readonly Exclude<Caller, "anybody" | "signedIn">[];
  /** The procedure that saves it together with others, if it has none of its own */
  readonly savedBy?: DisplayProcedure;
  /** Part of the onboarding or of a prompt, and saved by a procedure of `onboarding.ts` */
  readonly isStep?: true;
  /** Its area has a procedure that does more than save the value. */
  readonly ofArea?: true;
}

/** These procedures take the name of a setting and its value, and return the complete settings. */
export const DISPLAY_PROCEDURES = [
  "displaySetting",
  "backgroundBrightness",
  "stackBrightness",
  "backgroundBlur",
  "mixBlendMode",
  "background_image",
] as const;
export type DisplayProcedure = (typeof DISPLAY_PROCEDURES)[number];

/** The blend modes between the lists and the background picture, in the rows in which they are shown */
export const BLEND_MODES = [
  ["color-burn", "color-dodge", "darken"],
  ["difference", "exclusion", "hard-light"],
  ["lighten", "luminosity", "multiply"],
  ["overlay", "screen", "soft-light"],
] as const;

/** In percent; 100 leaves the picture or the list unchanged. */
const brightness = integerUpTo(300);

const encryptionChoice = { group: "config", value: oneOf(["standard", "e2ee"]), isStep: true } as const;
/** Choices in the privacy step of the onboarding that haven't been confirmed yet */
const privacyDraft = { group: "config", value: oneOf(["0", "1"]), isStep: true } as const;

export const SETTINGS = {
  language: { group: "config", value: language },
  /** Visitors of a collection may change this and the next setting for their own account. */
  javascriptBookmarksEnabled: { group: "config", value: onOff, by: ["owner", "visitor"] },
  javascriptPublicCollectionBookmarksEnabled: { group: "config", value: onOff, by: ["owner", "visitor"] },
  /** Whether the server may read the web pages of links; on by default */
  proxy: { group: "config", value: onOff },
  /** Whether media play inside the application. The providers then learn who is watching. */
  mediaEmbed: { group: "config", value: onOff, ofArea: true },
  /** Which providers' players may be loaded: `epoch`, `choices` and `allowFuture` of a `WidgetConsentState` as JSON */
  mediaEmbedConsent: { group: "config", value: text(2000), ofArea: true },
  /**
   * Which of `proxy` and `mediaEmbed` were switched off when encryption was turned on. They are restored when it is
   * turned off.
   */
  offForEncryption: { group: "config", value: text(40) },
  /** How the player continues within search results */
  mediaSearchContinue: { group: "config", value: onOff, standard: 1 },
  mediaSearchShuffle: { group: "config", value: onOff },
  mediaSearchLoop: { group: "config", value: onOff },
  /** A key of `EMOJI_TAGS`: the tag that the player's button adds to the current item */
  mediaPlayerTag: { group: "ui", value: text(24) },
  /** Whether clicking a link also opens its address */
  autoOpenBookmark: { group: "config", value: onOff },
  /** Whether links offer reminders */
  reminders: { group: "config", value: onOff, standard: 1 },
  openLinksInNewTab: { group: "config", value: onOff, standard: 1 },
  /** Whether deleting several selected items asks for confirmation */
  selectionSafeguard: { group: "config", value: onOff, standard: 1 },
  /** Whether deleting a folder that isn't empty asks for a typed word */
  notEmptyFolderSafeguard: { group: "config", value: onOff },
  /** Whether dragging a row to another place asks for confirmation */
  moveConfirmation: { group: "config", value: onOff },
  /** Whether the onboarding has been completed: 0 after registration; missing for accounts that never had one */
  onboarded: { group: "config", value: onOff },
  /** The current step, and the choices made so far */
  onboarding_step: { group: "config", value: oneOf(["encryption", "privacy", "theme", "done"]), isStep: true },
  onboarding_encryption_choice: encryptionChoice,
  onboarding_encryption: encryptionChoice,
  onboarding_privacy_proxy: privacyDraft,
  onboarding_privacy_mediaEmbed: privacyDraft,
  onboarding_privacy_javascriptBookmarksEnabled: privacyDraft,
  onboarding_privacy_javascriptPublicCollectionBookmarksEnabled: privacyDraft,
  onboarding_privacy_reminders: privacyDraft,
  /** The user has chosen how to start. Sending no value means yes. */
  starting_choices_dismiss: { group: "config", value: optional(onOff) },
  /** The answer to the recommendation of the browser extension */
  extension_recommendation: { group: "config", value: oneOf(["accept", "decline"]), isStep: true },
  /** Whether new features should no longer be announced */
  never_show_new_features: { group: "config", value: onOff, isStep: true },
  /** Whether the owner wants to receive news by mail */
  newsletter: { group: "config", value: onOff },
  /** Whether new passwords must be longer */
  strongPassword: { group: "security", value: onOff },
  /** The owner has decided whether to encrypt the account; `key_check` shows the decision. */
  encryptionChosen: { group: "security", value: onOff },
  /** Whether signing in also requires a code that is sent by mail */
  twoFactor: { group: "security", value: onOff },
  /** Whether animations are off, regardless of `motionPreference` */
  reducedMotion: { group: "extension", value: onOff },
  /** Whether the browser extension opens with the last folder */
  reopenStartFolder: { group: "extension", value: onOff },
  /** The quick bar has been opened. Sending no value means yes. */
  quick_bar_opened: { group: "config", value: optional(onOff) },
  /** Whether lists are sticky: they stay in view while the page scrolls. */
  sticky_toggle: { group: "ui", value: onOff, standard: 1 },
  /** The item that is opened together with the account */
  pinnedFolder: { group: "ui", value: itemOrNone },
  /** 0 follows the system, 1 is reduced, 2 is full */
  motionPreference: { group: "display", value: integerUpTo(2) },
  /** The theme of the page: "" is dark. */
  brightness: { group: "display", value: oneOf(["", "dim", "light"]) },
  /** Whether the background picture moves */
  backgroundMotion: { group: "display", value: onOff },
  backgroundBrightness: { group: "display", value: brightness, savedBy: "backgroundBrightness" },
  stackBrightness: { group: "display", value: brightness, savedBy: "stackBrightness" },
  /** In pixels */
  backgroundBlur: { group: "display", value: integerUpTo(49), savedBy: "backgroundBlur" },
  mixBlendMode: { group: "display", value: oneOf(["off", ...BLEND_MODES.flat()]), savedBy: "mixBlendMode" },
  /** Whether the lists have a custom color, and which one */
  stackBackgroundEnabled: { group: "display", value: onOff, savedBy: "displaySetting" },
  stackBackgroundColor: { group: "display", value: color, savedBy: "displaySetting" },
  /** In percent; 100 is opaque. */
  stackBackgroundOpacity: { group: "display", value: integerUpTo(100), savedBy: "displaySetting" },
  /** A `BackgroundPicture` as JSON, or "" */
  "background-image": { group: "display", value: text(8000), savedBy: "background_image" },
  stackTextEnabled: { group: "display", value: onOff, savedBy: "displaySetting" },
  stackTextColor: { group: "display", value: color, savedBy: "displaySetting" },
  /** The color of texts outside the lists */
  backgroundTextEnabled: { group: "display", value: onOff, savedBy: "displaySetting" },
  backgroundTextColor: { group: "display", value: color, savedBy: "displaySetting" },
  /** The source of the current theme. Themes that were changed afterwards are "customized" and have no id. */
  selectedThemeSource: { group: "themes", value: oneOf(THEME_SOURCES), ofArea: true },
  selectedThemeId: { group: "themes", value: text(80), ofArea: true },
  /** The JSON text of the schedule */
  themeSchedule: { group: "themes", value: text(20_000), ofArea: true },
  /** The first theme of an account, which is used while `selectedThemeSource` has no value */
  firstRunThemeId: { group: "themes", value: text(80), ofArea: true },
  /** The owner has chosen a first theme, or doesn't want one. */
  firstRunCompleted: { group: "themes", value: onOff, ofArea: true },
} as const satisfies Record<string, Setting>;

export type SettingName = keyof typeof SETTINGS;
export type SettingValue<Name extends SettingName> = ValueOf<(typeof SETTINGS)[Name]["value"]>;

/** The event of a changed setting */
export type SettingEvent = {
  [Name in SettingName]: { table: "settings"; event_action: "edit"; key: Name; value: SettingValue<Name> };
}[SettingName];

/** Settings with a procedure of the same name whose only field is `value` */
export type PlainSetting = {
  [Name in SettingName]: (typeof SETTINGS)[Name] extends
    | { savedBy: DisplayProcedure }
    | { isStep: true }
    | { ofArea: true }
    ? never
    : Name;
}[SettingName];

/** Whether a setting has a procedure of the same name whose only field is `value` */
export function isPlainSetting(name: SettingName): name is PlainSetting {
  const { isStep, ofArea, savedBy }: Setting = SETTINGS[name];
  return !isStep && !ofArea && !savedBy;
}

type PlainProcedure<Name extends PlainSetting> = ReturnType<
  typeof writes<"owner", { value: (typeof SETTINGS)[Name]["value"] }>
>;

/** `value` is validated like the setting itself. */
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

/**
 * The procedures that save the settings: one for each setting, except for those of the page's look, which share some.
 */
export const settings = {
  ...Object.fromEntries(entries.map(([name, { by = ["owner"] as const, value }]) => [name, writes(by, { value })])),
  ...Object.fromEntries(DISPLAY_PROCEDURES.map((name) => [name, displayProcedure(name)])),
} as { [Name in PlainSetting]: PlainProcedure<Name> } & {
  [Name in DisplayProcedure]: ReturnType<typeof displayProcedure>;
};
