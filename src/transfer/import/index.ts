/** What others may use of `src/transfer/import/`: bookmarks on their way into an account. */
import { BookmarkFileImport } from "./bookmark-file-import.ts";

export type { BookmarkImportProgress } from "./bookmark-file-import.ts";
export { importRow } from "./import-row.ts";

/** The one of the page. */
export const bookmarkImport = new BookmarkFileImport();
