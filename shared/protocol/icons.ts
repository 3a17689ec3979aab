/** The icons of items: stored, handed out, and found on the web. */
import { type Answer, answers, type Refused } from "./answer.ts";
import type { ConversionRecord } from "./encryption.ts";
import { file, flag, item, optional, text, whole } from "./fields.ts";
import { acts, reads, writes } from "./procedure.ts";

/** How picture formats are called in `faviconFormat`, in `file_type` and at the end of stored names. */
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
  /** Stores an item's icon: a picture, or its sealed text. */
  stack_icon: writes(
    ["owner", "writer"],
    { stack_id: item, file_type: text(), private_proxy: optional(flag), ete_index: optional(whole), file },
    answers<{ icon: string }>(),
  ),
  /** Takes an item's icon away, if it is this one. */
  stack_icon_remove: writes(["owner", "writer"], { stack_id: item, icon: text(), ete_index: optional(whole) }),
  /**
   * An item's icon: a sealed one as `text`; a plain one as the picture itself in place of this answer, which
   * `force_text` forbids; `icon` is "" when there is none.
   */
  get_icon: reads(
    ["owner", "writer"],
    { stack_id: item, force_text: optional(flag), app_version: optional(text()) },
    answers<(Answer & { success: "true"; text?: string; icon?: "" }) | Refused>(),
  ),
  /**
   * Puts an icon in the place of one that waits with a "!" before it: `file` is the text that the key of the generation `ete_index`
   * has sealed, or with 0 the picture. Within a conversion, an icon that is done already stays, and is answered.
   */
  save_icon: acts(
    ["owner"],
    { stack_id: item, conversion_id: optional(text(100)), ete_index: whole, app_version: optional(text()), file },
    answers<(Answer & { success: "true"; icon: string; conversion?: ConversionRecord }) | Refused>(),
  ),
  /** The picture at an address, or the icon of the page there, as a data address of a PNG or JPEG picture. */
  proxy_icon: reads(["owner"], { url: text() }, answers<(Answer & { success: "true"; icon: string }) | Refused>()),
};
