/** Reading tables, and archives of tables */
export { CsvBookmarkImporter } from "./csv-bookmark-importer.ts";
export { isArchive, readArchive } from "./read-archive.ts";
