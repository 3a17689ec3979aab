/** Pictures behind the lists, which come from a photo service or from the user. */
import { answers } from "./answer.ts";
import type { CollectionSettings } from "./collection-settings.ts";
import { file, oneOf, optional, text, whole } from "./fields.ts";
import { reads, writes } from "./procedure.ts";
import type { AccountSettings } from "./settings.ts";

/** A picture as stored in the settings. For the server's own pictures, the addresses may be paths. */
export interface BackgroundPicture {
  /** The id at the photo service */
  id: string;
  /** Addresses of a small version, of one for the settings, and of the full picture */
  thumb: string;
  medium: string;
  full: string;
  /** The picture's page at the photo service and the name of the photographer, or "" for the user's own pictures */
  link: string;
  photographer: string;
}

interface Results {
  output: BackgroundPicture[];
}

/** The picture was already set as the background, so it appears wherever the lists are open. */
interface Uploaded {
  picture: BackgroundPicture;
}

const either = ["owner", "administrator"] as const;

export const backgrounds = {
  loadPopularUnsplashPhotos: reads(either, {}, answers<Results>()),
  /** An empty text finds all pictures. Pages are counted from 1. */
  searchUnsplashBackground: reads(either, { value: text(200), page: optional(whole) }, answers<Results>()),
  background_image_upload: writes(["owner"], { file }, answers<Uploaded>()),
  web_feed_background_upload: writes(
    ["administrator"],
    { file },
    answers<Uploaded & { settings: CollectionSettings }>(),
  ),
  /** Removes the background picture of an account. */
  removeUnsplashBackground: writes(
    ["owner"],
    { scene: oneOf(["display"]), key: oneOf(["background-image"]) },
    answers<{ settings: AccountSettings }>(),
  ),
};
