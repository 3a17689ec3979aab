/** Pictures behind the lists: those to choose from, and people's own. */
import type { BackgroundPicture } from "../../shared/protocol/index.ts";
import type { Handlers } from "../call/index.ts";
import { saveCollectionSetting, settingsOf } from "../collections/index.ts";
import type { Database } from "../database/index.ts";
import { ICON_PATH, storePicture } from "../pictures/index.ts";
import { readSettings, saveSetting } from "../settings/index.ts";
import { write } from "../write/index.ts";
import { findPhotos } from "./photos.ts";

const SETTING = "background-image";

function storeBackground(database: Database, file: Uint8Array): BackgroundPicture {
  const name = storePicture(database, file);
  const full = ICON_PATH + name;
  return { id: name, thumb: full, medium: full, full, link: "", photographer: "" };
}

export const backgroundProcedures = {
  loadPopularUnsplashPhotos: () => ({ output: findPhotos("", 1) }),
  searchUnsplashBackground: ({ page = 1, value }) => ({ output: findPhotos(value, page) }),

  background_image_upload: ({ file }, call) =>
    write(call, (change) => {
      const picture = storeBackground(change.database, file);
      saveSetting(change, SETTING, JSON.stringify(picture));
      return { picture };
    }),

  web_feed_background_upload({ file }, call) {
    const answer = write(call, (change) => {
      const picture = storeBackground(change.database, file);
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
