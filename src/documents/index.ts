/**
 * Text documents among the bookmarks
 *
 * - `model/`: the document and the rows in which it is stored, merging the text of several windows, and the save queue;
 *   doesn't use the page or the server
 * - `editor/`: the editor, and copying and pasting sections
 * - `store/`: loading and saving, and all open documents
 * - `locks/`: which sections others are editing
 * - `cards/`: bookmarks within a text
 * - `panel/`: everything around the editor
 */
export { restoreUnsavedDocuments, startDocuments } from "./feature.ts";
