/** What others may use of `local-server/pictures/`. */
export {
  dropHarmfulPictures,
  ICON_PATH,
  pictureFormat,
  readIcon,
  servePicture,
  storeIcon,
  storePicture,
} from "./pictures.ts";
