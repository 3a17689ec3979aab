/** The icons of items: storing, returning and finding them. */
import { type Answer, answers, type Refused } from "./answer.ts";
import type { ConversionRecord } from "./encryption.ts";
import { file, flag, item, optional, text, whole } from "./fields.ts";
import { acts, reads, writes } from "./procedure.ts";

/** The names of image formats in `faviconFormat`, in `file_type` and in the extensions of stored files */
export const ICON_TYPES = {
  png: "image/png",
  jpg: "image/jpeg",
  gif: "image/gif",
  webp: "image/webp",
  ico: "image/x-icon",
  svg: "image/svg+xml",
} as const;
export type IconFormat = keyof typeof ICON_TYPES;

export const icons = {
  /** Stores an item's icon, either as a picture or as encrypted text. */
  stack_icon: writes(
    ["owner", "writer"],
    { stack_id: item, file_type: text(), private_proxy: optional(flag), ete_index: optional(whole), file },
    answers<{ icon: string }>(),
  ),
  /** Removes an item's icon if it is still this one. */
  stack_icon_remove: writes(["owner", "writer"], { stack_id: item, icon: text(), ete_index: optional(whole) }),
  /**
   * Returns an item's icon: an encrypted one as `text`, a plain one as the picture itself unless `force_text` is set.
   * `icon` is "" if there is none.
   */
  get_icon: reads(
    ["owner", "writer"],
    { stack_id: item, force_text: optional(flag), app_version: optional(text()) },
    answers<(Answer & { success: "true"; text?: string; icon?: "" }) | Refused>(),
  ),
  /**
   * Replaces an icon that is marked with a leading "!". `file` contains the text that was encrypted with the key of the
   * generation `ete_index`, or the picture if it is 0. During a conversion, an icon that was already replaced is kept
   * and returned.
   */
  save_icon: acts(
    ["owner"],
    { stack_id: item, conversion_id: optional(text(100)), ete_index: whole, app_version: optional(text()), file },
    answers<(Answer & { success: "true"; icon: string; conversion?: ConversionRecord }) | Refused>(),
  ),
  /** Returns the picture at an address, or the icon of the web page there, as the data URL of a PNG or JPEG picture. */
  proxy_icon: reads(["owner"], { url: text() }, answers<(Answer & { success: "true"; icon: string }) | Refused>()),
};
