/** What others may use of `src/transfer/csv/`: bookmarks in tables, and in archives of tables. */
export { CsvBookmarkImporter } from "./csv-bookmark-importer.ts";
export { isArchive, readArchive } from "./read-archive.ts";
