/** Bookmarks within the text of a document */
export { DocumentBookmarkCards } from "./document-cards.ts";
