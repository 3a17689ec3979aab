/** What others may use of `local-server/pictures/`. */
export {
  dropHarmfulPictures,
  dropUnusedPictures,
  hasPicture,
  ICON_PATH,
  pictureFormat,
  pictureNameOf,
  picturesOf,
  readIcon,
  servePicture,
  storeBackground,
  storeIcon,
  storePicture,
} from "./pictures.ts";
