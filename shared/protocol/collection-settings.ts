/**
 * All settings of a public collection, named by group and key. To add a setting, add a line: the server's validation,
 * saving and the controls are derived from it. Visitors receive the same groups when they load the collection.
 */
import { color, type Field, integerUpTo, oneOf, onOff, text } from "./fields.ts";
import { type AccountSettings, SETTINGS } from "./settings.ts";

/** Each group is saved and applied together. */
export const COLLECTION_SCENES = ["access", "branding", "kiosk", "options", "display"] as const;
export type CollectionScene = (typeof COLLECTION_SCENES)[number];

/** The settings of a collection: the groups of an account's settings, and two additional ones */
export interface CollectionSettings extends AccountSettings {
  access: Record<string, unknown>;
  options: Record<string, unknown>;
}

export interface CollectionSetting {
  /** The allowed values */
  readonly value: Field;
  /** The value until another one is chosen */
  readonly standard?: unknown;
}

const corner = oneOf(["top-left", "top-right", "bottom-left", "bottom-right"]);

export const COLLECTION_SETTINGS = {
  /** Who may see the collection: everyone who has the address, or only people with access */
  "access.mode": { value: oneOf(["public", "restricted"]), standard: "public" },
  /** Whether visitors may request read or write access */
  "access.requestRead": { value: onOff, standard: 1 },
  "access.requestWrite": { value: onOff, standard: 1 },

  "branding.enabled": { value: onOff },
  "branding.wordmark": { value: text(80) },
  /** One link per line: a label, a comma and the address, or only the address */
  "branding.links": { value: text() },
  "branding.position": { value: corner, standard: "top-left" },
  "branding.hideWhenBrowsing": { value: onOff },
  "branding.qrEnabled": { value: onOff },
  /** Whether the QR code leads to the collection or to `qrCustomUrl` */
  "branding.qrTarget": { value: oneOf(["collection", "custom"]), standard: "collection" },
  "branding.qrCustomUrl": { value: text(500) },
  "branding.qrPosition": { value: corner, standard: "bottom-right" },
  /** In pixels, at least 72 */
  "branding.qrSize": { value: integerUpTo(240), standard: 118 },
  "branding.qrBackgroundColor": { value: color, standard: "#ffffff" },
  /** In percent */
  "branding.qrBackgroundTransparency": { value: integerUpTo(100) },
  "branding.qrCodeColor": { value: color, standard: "#000000" },

  /** Whether the page is locked. Only stored together with `autoActivate`, which locks it whenever it is loaded. */
  "kiosk.enabled": { value: onOff },
  "kiosk.autoActivate": { value: onOff },
  "kiosk.shortcut": { value: text(80), standard: "Control+Shift+K" },
  "kiosk.disableEditing": { value: onOff },
  "kiosk.whiteLabel": { value: onOff },
  "kiosk.lockSearch": { value: onOff },
  "kiosk.actionLabels": { value: onOff },
  /** The following times are in seconds. */
  "kiosk.idleReset": { value: oneOf(["0", "30", "60", "300", "900"]), standard: "0" },
  "kiosk.dimEnabled": { value: onOff },
  "kiosk.dimAfter": { value: oneOf(["30", "60", "300", "900"]), standard: "60" },
  /** In percent */
  "kiosk.dimLevel": { value: integerUpTo(95), standard: 50 },
  "kiosk.attractEnabled": { value: onOff },
  "kiosk.attractAfter": { value: oneOf(["60", "300", "900", "1800"]), standard: "300" },
  "kiosk.attractMessage": { value: text(140) },

  "options.autoOpenBookmark": { value: onOff },
  "options.openBehavior": { value: oneOf(["details", "new-tab", "current-tab"]), standard: "details" },

  "display.showAccountBox": { value: onOff, standard: 1 },
  "display.showAccountHeadline": { value: onOff, standard: 1 },
  /** In pixels */
  "display.cornerRadius": { value: integerUpTo(30), standard: 4 },
} as const satisfies Record<`${CollectionScene}.${string}`, CollectionSetting>;

export type CollectionSettingName = keyof typeof COLLECTION_SETTINGS;

/**
 * Settings for the look of both accounts and collections. Both use the name of the account's setting, so that they can
 * share controls.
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

/** All keys of a collection's settings within their groups */
export const COLLECTION_KEYS: readonly string[] = [
  ...new Set([...Object.keys(COLLECTION_SETTINGS).map((name) => name.slice(name.indexOf(".") + 1)), ...SHARED_LOOK]),
];

/** Returns the allowed values of a collection's setting, or undefined if it doesn't exist. */
export function collectionField(scene: CollectionScene, key: string): Field | undefined {
  const name = `${scene}.${key}`;
  if (Object.hasOwn(COLLECTION_SETTINGS, name)) return COLLECTION_SETTINGS[name as CollectionSettingName].value;
  const look = scene === "display" && SHARED_LOOK.find((shared) => shared === key);
  return look ? SETTINGS[look].value : undefined;
}
