/** Media types by file extension, for creating pictures from bytes. */
import { ICON_TYPES } from "../protocol/index.ts";

export const imageMimeTypes: ReadonlyMap<string, string> = new Map(
  Object.entries({ ...ICON_TYPES, jpeg: ICON_TYPES.jpg, bmp: "image/bmp" }),
);
