/** The pictures that people may put behind their lists: from a photo service, or their own. */
import { answers } from "./answer.ts";
import type { CollectionSettings } from "./collection-settings.ts";
import { file, oneOf, optional, text, whole } from "./fields.ts";
import { reads, writes } from "./procedure.ts";
import type { AccountSettings } from "./settings.ts";

/** One picture, as settings keep it. Addresses of the server's own pictures may be paths. */
export interface BackgroundPicture {
  /** That of the photo service. */
  id: string;
  /** Addresses: a small version, one for the settings, and the whole picture. */
  thumb: string;
  medium: string;
  full: string;
  /** The picture's page at the photo service, and who has made it; "" for people's own. */
  link: string;
  photographer: string;
}

interface Results {
  output: BackgroundPicture[];
}

/** Stored already: it is behind the lists wherever they are open. */
interface Uploaded {
  picture: BackgroundPicture;
}

const either = ["owner", "administrator"] as const;

export const backgrounds = {
  loadPopularUnsplashPhotos: reads(either, {}, answers<Results>()),
  /** An empty text finds everything. Pages count from 1. */
  searchUnsplashBackground: reads(either, { value: text(200), page: optional(whole) }, answers<Results>()),
  background_image_upload: writes(["owner"], { file }, answers<Uploaded>()),
  web_feed_background_upload: writes(
    ["administrator"],
    { file },
    answers<Uploaded & { settings: CollectionSettings }>(),
  ),
  /** Takes an account's picture away. */
  removeUnsplashBackground: writes(
    ["owner"],
    { scene: oneOf(["display"]), key: oneOf(["background-image"]) },
    answers<{ settings: AccountSettings }>(),
  ),
};
