/** Icons and other pictures: checking, storing and serving them */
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
  storeOwnSvg,
  storePicture,
} from "./pictures.ts";
