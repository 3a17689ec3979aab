/** The form for new bookmarks */
export { addHelperHooks, type FolderIndex } from "./add-helper-hooks.ts";
export { followLoadedFolders, loadAddHelper, openAddHelper, startAddHelper } from "./feature.ts";
