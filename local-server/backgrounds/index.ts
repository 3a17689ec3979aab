/** Background pictures */
export { backgroundProcedures, storeOwnPicture } from "./backgrounds.ts";
export { PHOTO_PATH, servePhoto } from "./photos.ts";
