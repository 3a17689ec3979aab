/** Saving web pages with the browser extension */
export { hasExtension, loadExtensionBridge, startCapture } from "./feature.ts";
export { type BookmarkLocation, findBookmarkByUrl, findBookmarkLocations } from "./find-bookmark.ts";
