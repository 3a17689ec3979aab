/** What others may use of `local-server/pictures/`. */
export {
  asBitmap,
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
  storeOwnDrawing,
  storePicture,
} from "./pictures.ts";
