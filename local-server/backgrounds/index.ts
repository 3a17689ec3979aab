/** What others may use of `local-server/backgrounds/`. */
export { backgroundProcedures, storeOwnPicture } from "./backgrounds.ts";
export { PHOTO_PATH, servePhoto } from "./photos.ts";
