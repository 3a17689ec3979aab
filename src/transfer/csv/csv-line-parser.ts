/** Cuts a table in text into rows and fields. */
import Papa from "papaparse";

const DELIMITERS = [",", "\t", ";"] as const;
export type Delimiter = (typeof DELIMITERS)[number];

export interface ParsedTable {
  /** The first one has the names of the columns. */
  rows: string[][];
  /** Null when there is no row. */
  delimiter: Delimiter | null;
}

/**
 * Reads a table of a program that doesn't quote: a title that begins with a quotation mark would take the rows below it along. Most
 * lines have none, and parsing each by itself takes long.
 */
function readLines(text: string, delimiter: Delimiter): string[][] {
  const rows = text.split(/[\n\r]+/).map((line) => {
    const { data, errors } = line.includes('"') ? Papa.parse<string[]>(line, { delimiter }) : { data: [], errors: [] };
    return data[0] && !errors.length ? data[0] : line.split(delimiter);
  });
  return rows.filter((fields) => fields.some((field) => field.trim()));
}

export class CsvLineParser {
  /** Quoted fields may hold anything, line breaks included. Lines without a word are left out. */
  parse(text: string): ParsedTable {
    const table = text.replace(/^\uFEFF/, "").trimStart();
    if (!table) return { rows: [], delimiter: null };
    const delimiter = this.detectDelimiter(/^[^\n\r]*/.exec(table)![0]);
    return { rows: this.#read(table, delimiter), delimiter };
  }

  /** The fields of a single line. */
  splitLine(line: string, delimiter: Delimiter): string[] {
    return this.#read(line, delimiter)[0] ?? [];
  }

  /** Spreadsheets write what their country separates lists with. */
  detectDelimiter(line: string): Delimiter {
    const count = (delimiter: Delimiter) => line.split(delimiter).length;
    return DELIMITERS.reduce((best, other) => (count(other) > count(best) ? other : best));
  }

  #read(text: string, delimiter: Delimiter): string[][] {
    const { data, errors } = Papa.parse<string[]>(text, { delimiter, skipEmptyLines: "greedy" });
    const rows = errors.some(({ type }) => type === "Quotes") ? readLines(text, delimiter) : data;
    return rows.map((fields) => fields.map((field) => field.trim()));
  }
}
