/** The icon of a new item, in a format that the server accepts */
import { ICON_TYPES, type IconFormat } from "../../../shared/protocol/index.ts";
import { optimizeUploadIcon } from "../../core/images/index.ts";
import { isSealedAccount, sealBytes } from "../../server/state/index.ts";

const FORMATS = new Map(Object.entries(ICON_TYPES).map(([format, type]) => [type as string, format as IconFormat]));

export interface PostedIcon {
  faviconBase64: string;
  faviconFormat: IconFormat | "";
}

/** Creates an icon from a data URL; omitted if that isn't possible. */
export async function postedIcon(dataAddress = ""): Promise<PostedIcon> {
  const icon = await optimizeUploadIcon(dataAddress);
  const [, type = "", base64 = ""] = /^data:([a-z/+-]+);base64,(.+)$/.exec(icon) ?? [];
  const format = FORMATS.get(type);
  if (!format) return { faviconBase64: "", faviconFormat: "" };
  if (!isSealedAccount()) return { faviconBase64: base64, faviconFormat: format };
  const { text } = await sealBytes(Uint8Array.from(atob(base64), (character) => character.charCodeAt(0)));
  return { faviconBase64: text, faviconFormat: format };
}
