/**
 * The bookmark form: the details of a stored link are made of it, and the form for new ones. Fields of stored bookmarks save
 * themselves (`stackUpdate` of `src/bookmarks/`); whoever sets a text from outside asks the field's `_stackUpdateIsUnsaved` first,
 * and tells its `_stackUpdateSyncValue` afterwards.
 */
export { makeCopyButton } from "./copy-button.ts";
export {
  type DetailsHooks,
  detailsHooks,
  type MediaRowOptions,
  type ReminderHooks,
  type SavedReminder,
  type SharedAddress,
} from "./details-hooks.ts";
export { LinkDetailsActionBar } from "./link-details-action-bar.ts";
export { LinkDetailsEditor } from "./link-details-editor.ts";
export { LinkDetailsFields } from "./link-details-fields.ts";
export type * from "./types.ts";
export { createReadOnlyUrlRow, UrlBar, type UrlBarOptions } from "./url-bar.ts";
