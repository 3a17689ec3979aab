/** The HTML file with which browsers and other programs exchange bookmarks */
export {
  type BookmarkFileEntry,
  parseBookmarkFile,
  readBookmarkFile,
} from "./read-bookmark-file.ts";
export { escapeHtml, textAttributes, writeBookmarkFile } from "./write-bookmark-file.ts";
