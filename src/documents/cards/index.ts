/** What others may use of `src/documents/cards/`. */
export { DocumentBookmarkCards } from "./document-cards.ts";
