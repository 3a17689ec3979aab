/** The media type that belongs to the file extension of a picture, for those who make an image of its bytes. */
import { ICON_TYPES } from "../protocol/index.ts";

export const imageMimeTypes: ReadonlyMap<string, string> = new Map(
  Object.entries({ ...ICON_TYPES, jpeg: ICON_TYPES.jpg, bmp: "image/bmp" }),
);
