/** Adding bookmarks. */
export { type AddBookmarkOptions, type AddedInFolders, addBookmark } from "./add-bookmark.ts";
