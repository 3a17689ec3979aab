/** Adding bookmarks. */
export { addBookmark } from "./add-bookmark.ts";
export { addingHooks } from "./adding-hooks.ts";
