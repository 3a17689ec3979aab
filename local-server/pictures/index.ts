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
  storeIcon,
  storePicture,
} from "./pictures.ts";
