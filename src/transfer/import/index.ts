/** Importing files */
import { BookmarkFileImport } from "./bookmark-file-import.ts";

export type { BookmarkImportProgress } from "./bookmark-file-import.ts";
export { importRow } from "./import-row.ts";

/** The only instance of the page */
export const bookmarkImport = new BookmarkFileImport();
