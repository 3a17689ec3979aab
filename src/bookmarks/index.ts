/**
 * Adding bookmarks, saving changes of their texts, and opening those that contain code
 *
 * - `adding/`: adding bookmarks, also without a network
 * - `stack-update.ts`: fields that save themselves. `shared-text.ts` explains how simultaneous edits are merged,
 *   `text-saver.ts` saves the result, and `stored-edits.ts` keeps it on the device until then.
 * - `script-bookmarks.ts`: bookmarks that contain code
 */
export { AddRefused, addingHooks, unsavedTypedItems } from "./adding/index.ts";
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
