/**
 * The bookmark form, used by the details of a stored link and for new bookmarks. Fields of stored bookmarks save
 * themselves (`stackUpdate` of `src/bookmarks/`). Code that changes a text from outside must check the field's
 * `_stackUpdateIsUnsaved` first, and call its `_stackUpdateSyncValue` afterwards.
 */
export { makeCopyButton } from "./copy-button.ts";
export { detailsHooks, type MediaRowOptions, type SavedReminder, type SharedAddress } from "./details-hooks.ts";
export { LinkDetailsActionBar } from "./link-details-action-bar.ts";
export { LinkDetailsEditor } from "./link-details-editor.ts";
export { LinkDetailsFields } from "./link-details-fields.ts";
export type * from "./types.ts";
export { createReadOnlyUrlRow, UrlBar } from "./url-bar.ts";
