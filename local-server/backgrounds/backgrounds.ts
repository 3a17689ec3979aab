/** Background pictures: those to choose from, and the users' own */
import type { BackgroundPicture } from "../../shared/protocol/index.ts";
import type { Handlers } from "../call/index.ts";
import { saveCollectionSetting, settingsOf } from "../collections/index.ts";
import { ICON_PATH, storeBackground } from "../pictures/index.ts";
import { readSettings, saveSetting } from "../settings/index.ts";
import { type Change, write } from "../write/index.ts";
import { findPhotos } from "./photos.ts";

const SETTING = "background-image";

/**
 * Stores a picture of an account without using it anywhere. It is named after its hash, so that pages recognize one
 * that is already stored.
 */
export function storeOwnPicture({ account, database }: Change, content: Uint8Array): BackgroundPicture {
  const { digest, name } = storeBackground(database, account.id, content);
  const full = ICON_PATH + name;
  return { id: digest, thumb: full, medium: full, full, link: "", photographer: "" };
}

export const backgroundProcedures = {
  loadPopularUnsplashPhotos: () => ({ output: findPhotos("", 1) }),
  searchUnsplashBackground: ({ page = 1, value }) => ({ output: findPhotos(value, page) }),

  background_image_upload: ({ file }, call) =>
    write(call, (change) => {
      const picture = storeOwnPicture(change, file);
      saveSetting(change, SETTING, JSON.stringify(picture));
      return { picture };
    }),

  web_feed_background_upload({ file }, call) {
    const answer = write(call, (change) => {
      const picture = storeOwnPicture(change, file);
      saveCollectionSetting(change, call.visit.collection, "display", SETTING, JSON.stringify(picture));
      return { picture };
    });
    return { ...answer, settings: settingsOf(call) };
  },

  removeUnsplashBackground(_fields, call) {
    const answer = write(call, (change) => {
      saveSetting(change, SETTING, "");
      return {};
    });
    return { ...answer, settings: readSettings(call.database, call.account.id) };
  },
} satisfies Partial<Handlers>;
