/** Splits a table in text form into rows and fields. */
import { isAddress, joinCutFields } from "./cut-fields.ts";

const DELIMITERS = [",", "\t", ";"] as const;
export type Delimiter = (typeof DELIMITERS)[number];

export interface ParsedTable {
  /** The first one contains the names of the columns. */
  rows: string[][];
  /** Null if there is no row */
  delimiter: Delimiter | null;
}

/**
 * Programs that save open tabs write "address | title". This excludes tables in which a title such as "Home | Dovenix"
 * follows an address and a comma.
 */
const TABS = /^(?:https?:\S+\n+)*https?:[^\s"]+ \| (?<![,;]\p{L}* \| )/iu;

/** A row and its end position */
interface Row {
  fields: string[];
  end: number;
}

/** Removes the quotation marks around a field, if those inside it are escaped. */
function unquote(field: string): string {
  const text = field.trim();
  if (!/^".*"$/s.test(text)) return field;
  const within = /""|\\"/g;
  const inner = text.slice(1, -1);
  return inner.replace(within, "").includes('"') ? field : inner.replace(within, '"');
}

/**
 * Parses the row that starts here in the format of spreadsheets, in which quoted fields may contain anything. Returns
 * undefined if there is text after the end of a quoted field.
 */
function readRow(text: string, start: number, delimiter: Delimiter): Row | undefined {
  const plain = new RegExp(`[^${delimiter}\n]*`, "y");
  const blanks = / *(")?/y;
  const fields: string[] = [];
  for (let at = start; ; at++) {
    blanks.lastIndex = at;
    if (blanks.exec(text)![1]) {
      const from = blanks.lastIndex;
      let close = text.indexOf('"', from);
      while (close >= 0 && text[close + 1] === '"') close = text.indexOf('"', close + 2);
      if (close < 0) return undefined;
      fields.push(text.slice(from, close).replaceAll('""', '"'));
      blanks.lastIndex = close + 1;
      if (blanks.exec(text)![1]) return undefined;
      at = blanks.lastIndex;
    } else {
      plain.lastIndex = at;
      fields.push(plain.exec(text)![0]);
      at = plain.lastIndex;
    }
    if (at === text.length || text[at] === "\n") return { fields, end: at };
    if (text[at] !== delimiter) return undefined;
  }
}

export class CsvLineParser {
  /** Quoted fields may contain anything, including line breaks. Blank lines are skipped. */
  parse(text: string): ParsedTable {
    // Combined files may have different line endings. A row with an empty first field isn't a blank line.
    const lines = text.replace(/\r\n?/g, "\n").replace(/^\uFEFF?(?:[^\S\n]*\n)*/, "");
    // Some spreadsheets need this line, which specifies the delimiter.
    const plain = lines.replace(/^sep=.\n/i, "");
    const table = TABS.test(plain) ? plain.replace(/^(\S+)(?: \| ?|$)/gm, "$1\t") : plain;
    if (!table.trim()) return { rows: [], delimiter: null };
    const delimiter = this.detectDelimiter(/^.*/.exec(table)![0]);
    const rows: string[][] = [];
    for (let at = 0; at < table.length; ) {
      const { end, fields } = this.#read(table, at, delimiter, rows[0]?.length);
      if (fields.some((field) => field.trim())) rows.push(fields);
      at = end + 1;
    }
    // If all addresses are quoted, their commas don't matter.
    const isBare = /(?:^|[,;\t]) *https?:/im.test(table);
    const whole = isBare ? joinCutFields(rows, delimiter) : rows;
    return { rows: whole.map((row) => row.map((field) => field.trim())), delimiter };
  }

  /** The fields of a single line. Text between two quotation marks isn't split. */
  splitLine(line: string, delimiter: Delimiter): string[] {
    const parts = line.split('"');
    const fields = [""];
    for (const [index, part] of parts.entries()) {
      const isWithin = (parts.length - 1 - index) % 2 === 1;
      const [first = "", ...others] = isWithin ? [part] : part.split(delimiter);
      fields.push(`${fields.pop()}${index ? '"' : ""}${first}`, ...others);
    }
    return fields.map(unquote);
  }

  /** Spreadsheets use the list separator of the user's region. */
  detectDelimiter(line: string): Delimiter {
    // Without a header, the first line starts with a title, which may contain more commas than there are fields.
    if (line.includes("\t") && line.split("\t").some(isAddress)) return "\t";
    const count = (delimiter: Delimiter) => line.split(delimiter).length;
    return DELIMITERS.reduce((best, other) => (count(other) > count(best) ? other : best));
  }

  /**
   * Some programs don't quote fields. If one of their titles starts with a quotation mark, or contains a delimiter
   * between two, it must not swallow other fields and rows. `width` is the expected number of fields.
   */
  #read(table: string, start: number, delimiter: Delimiter, width = 0): Row {
    const next = table.indexOf("\n", start);
    const end = next < 0 ? table.length : next;
    const line = table.slice(start, end);
    const row = line.includes('"') ? readRow(table, start, delimiter) : undefined;
    if (row?.end === end && (row.fields.length === width || !width)) return row;
    const readings = (text: string) => [this.splitLine(text, delimiter), text.split(delimiter).map(unquote)];
    const isRow = (fields: readonly string[]) => fields.length === width && fields.some(isAddress);
    const lines = row ? table.slice(start, row.end).split("\n") : [];
    if (row && !(width > 1 && lines.every((text) => readings(text).some(isRow)))) return row;
    const [paired = [], plain = []] = readings(line);
    return { fields: isRow(plain) && !isRow(paired) ? plain : paired, end };
  }
}
