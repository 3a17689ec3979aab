/**
 * Everything that administrators may choose for a public collection, named by its group and its key there. A further setting is
 * one more line: the server's check, the saver and the controls follow from it. Visitors get the same groups with the load.
 */
import { color, type Field, oneOf, onOff, text, type ValueOf, wholeUpTo } from "./fields.ts";
import { type AccountSettings, SETTINGS } from "./settings.ts";

/** The groups that are saved, and shown anew, together. */
export const COLLECTION_SCENES = ["access", "branding", "kiosk", "options", "display"] as const;
export type CollectionScene = (typeof COLLECTION_SCENES)[number];

/** A collection's settings: the groups of an account's, and two of their own. */
export interface CollectionSettings extends AccountSettings {
  access: Record<string, unknown>;
  options: Record<string, unknown>;
}

export interface CollectionSetting {
  /** Which values there are. */
  readonly value: Field;
  /** What holds until somebody chooses. */
  readonly standard?: unknown;
}

const corner = oneOf(["top-left", "top-right", "bottom-left", "bottom-right"]);

export const COLLECTION_SETTINGS = {
  /** Who may see it: everybody with the address, or people with a right of their own. */
  "access.mode": { value: oneOf(["public", "restricted"]), standard: "public" },
  /** Whether visitors may ask for the right to read, and to write. */
  "access.requestRead": { value: onOff, standard: 1 },
  "access.requestWrite": { value: onOff, standard: 1 },

  "branding.enabled": { value: onOff },
  "branding.wordmark": { value: text(80) },
  /** One on each line: its label, a comma and its address, or the address alone. */
  "branding.links": { value: text() },
  "branding.position": { value: corner, standard: "top-left" },
  "branding.hideWhenBrowsing": { value: onOff },
  "branding.qrEnabled": { value: onOff },
  /** Whether the code leads to the collection or to `qrCustomUrl`. */
  "branding.qrTarget": { value: oneOf(["collection", "custom"]), standard: "collection" },
  "branding.qrCustomUrl": { value: text(500) },
  "branding.qrPosition": { value: corner, standard: "bottom-right" },
  /** In pixels, from 72 on. */
  "branding.qrSize": { value: wholeUpTo(240), standard: 118 },
  "branding.qrBackgroundColor": { value: color, standard: "#ffffff" },
  /** In percent. */
  "branding.qrBackgroundTransparency": { value: wholeUpTo(100) },
  "branding.qrCodeColor": { value: color, standard: "#000000" },

  /** Whether the page is locked; stored only together with `autoActivate`, which locks it at every load. */
  "kiosk.enabled": { value: onOff },
  "kiosk.autoActivate": { value: onOff },
  "kiosk.shortcut": { value: text(80), standard: "Control+Shift+K" },
  "kiosk.disableEditing": { value: onOff },
  "kiosk.whiteLabel": { value: onOff },
  "kiosk.lockSearch": { value: onOff },
  "kiosk.actionLabels": { value: onOff },
  /** These times are in seconds. */
  "kiosk.idleReset": { value: oneOf(["0", "30", "60", "300", "900"]), standard: "0" },
  "kiosk.dimEnabled": { value: onOff },
  "kiosk.dimAfter": { value: oneOf(["30", "60", "300", "900"]), standard: "60" },
  /** In percent. */
  "kiosk.dimLevel": { value: wholeUpTo(95), standard: 50 },
  "kiosk.attractEnabled": { value: onOff },
  "kiosk.attractAfter": { value: oneOf(["60", "300", "900", "1800"]), standard: "300" },
  "kiosk.attractMessage": { value: text(140) },

  "options.autoOpenBookmark": { value: onOff },
  "options.openBehavior": { value: oneOf(["details", "new-tab", "current-tab"]), standard: "details" },

  "display.showAccountBox": { value: onOff, standard: 1 },
  "display.showAccountHeadline": { value: onOff, standard: 1 },
  /** In pixels. */
  "display.cornerRadius": { value: wholeUpTo(30), standard: 4 },
} as const satisfies Record<`${CollectionScene}.${string}`, CollectionSetting>;

export type CollectionSettingName = keyof typeof COLLECTION_SETTINGS;
export type CollectionSettingValue<Name extends CollectionSettingName> = ValueOf<
  (typeof COLLECTION_SETTINGS)[Name]["value"]
>;

/**
 * What accounts and collections both choose of their look. It has one name everywhere, that of the account's setting, so
 * the same controls serve both.
 */
export const SHARED_LOOK = [
  "brightness",
  "background-image",
  "backgroundMotion",
  "backgroundBrightness",
  "stackBrightness",
  "backgroundBlur",
  "mixBlendMode",
  "stackBackgroundEnabled",
  "stackBackgroundColor",
  "stackBackgroundOpacity",
  "stackTextEnabled",
  "stackTextColor",
  "backgroundTextEnabled",
  "backgroundTextColor",
] as const satisfies readonly (keyof typeof SETTINGS)[];
export type SharedLook = (typeof SHARED_LOOK)[number];

/** Every name that a collection's settings have within their groups. */
export const COLLECTION_KEYS: readonly string[] = [
  ...new Set([...Object.keys(COLLECTION_SETTINGS).map((name) => name.slice(name.indexOf(".") + 1)), ...SHARED_LOOK]),
];

/** Which values a collection's setting has; nothing for one that there isn't. */
export function collectionField(scene: CollectionScene, key: string): Field | undefined {
  const name = `${scene}.${key}`;
  if (Object.hasOwn(COLLECTION_SETTINGS, name)) return COLLECTION_SETTINGS[name as CollectionSettingName].value;
  const look = scene === "display" && SHARED_LOOK.find((shared) => shared === key);
  return look ? SETTINGS[look].value : undefined;
}
