/** What others may use of `src/transfer/capture/`: pages that people save from their browser. */
export { hasExtension, loadExtensionBridge, startCapture } from "./feature.ts";
export { type BookmarkLocation, findBookmarkByUrl, findBookmarkLocations } from "./find-bookmark.ts";
