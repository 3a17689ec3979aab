/** Adding bookmarks */
export { addBookmark } from "./add-bookmark.ts";
export { AddRefused } from "./add-refused.ts";
export { addingHooks } from "./adding-hooks.ts";
export { unsavedTypedItems } from "./typed-items.ts";
