/** Reads bookmarks from a table in text form, whatever its columns are called. */
import { TABLE_COLUMNS } from "../bookmark-table.ts";
import type { ReadBookmarks } from "../read-bookmarks.ts";
import { CsvBookmarkBuilder } from "./csv-bookmark-builder.ts";
import { CsvColumnTypeInference } from "./csv-column-type-inference.ts";
import { CsvDataValidator } from "./csv-data-validator.ts";
import { CsvLineParser } from "./csv-line-parser.ts";

export class CsvBookmarkImporter {
  readonly lineParser = new CsvLineParser();
  readonly validator = new CsvDataValidator();
  readonly columnTypes = new CsvColumnTypeInference(this.validator);
  readonly bookmarkProcessor = new CsvBookmarkBuilder(this.validator);

  parse(text: string): ReadBookmarks {
    const { rows } = this.lineParser.parse(text);
    const columns = this.columnTypes.inferColumns(rows);
    const header = rows[0] ?? [];
    // A plain list of addresses has no header.
    const isData = columns.url && this.validator.isValidUrl(header[columns.url.index]!);
    const isOwn = header.join() === TABLE_COLUMNS.join();
    return this.bookmarkProcessor.parseBookmarkStructure(isData ? rows : rows.slice(1), columns, isOwn);
  }
}
