/**
 * Pages of text among the bookmarks. `model/`: what a document is, the rows in which it is stored, how the words of several windows become
 * one text, and the queue that saves it, free of the page and the server; `editor/`: the surface on which they are written, and how their
 * sections go through the clipboard; `store/`: their way to the server and back, and the documents that are open; `locks/`: who writes
 * where, among several people; `cards/`: bookmarks within a text; `panel/`: what stands around it.
 */
export { startDocuments, takeUpKeptDocuments } from "./feature.ts";
