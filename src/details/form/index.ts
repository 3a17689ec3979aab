/**
 * The bookmark form: the details of a stored link are made of it, and the form for new ones. Fields of stored bookmarks save
 * themselves (`stackUpdate` of `src/bookmarks/`); whoever sets a text from outside asks `_stackUpdateIsUnsaved` first.
 */
export type { LinkDetailsActionBar } from "./link-details-action-bar.ts";
export type { LinkDetailsEditor } from "./link-details-editor.ts";
export type { LinkDetailsFields } from "./link-details-fields.ts";
export type * from "./types.ts";
export type { createReadOnlyUrlRow, UrlBar, UrlBarOptions } from "./url-bar.ts";
