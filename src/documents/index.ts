/** Pages of text among the bookmarks. */
export { startDocuments, takeUpKeptDocuments } from "./feature.ts";
