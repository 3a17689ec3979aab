/** The form for new bookmarks */
export { type AddHelperHooks, addHelperHooks, type FolderIndex, type ReminderPanel } from "./add-helper-hooks.ts";
export { followLoadedFolders, loadAddHelper, openAddHelper, startAddHelper } from "./feature.ts";
export type { AddHelper, AddHelperCloseOptions, AddHelperOpenOptions } from "./types.ts";
