/** Adding bookmarks, saving changes of their fields, and opening those that contain code */

export { AddRefused, addingHooks, type TypedItem, unsavedTypedItems } from "./adding/index.ts";
export { installBookmarks } from "./bookmarks-namespace.ts";
export {
  getScriptBookmarkSettings,
  isPublicContext,
  isScriptUrl,
  loadScriptBookmarkSettings,
  openBookmarkUrl,
  safeBookmarkHref,
  setScriptBookmarkSetting,
} from "./script-bookmarks.ts";
export { restoreUnsavedEdits } from "./stack-update.ts";
