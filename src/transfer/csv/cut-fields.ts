/**
 * Repairs tables whose fields aren't quoted: commas in titles and addresses have split them into too many fields. Used
 * by the CSV parser.
 */

export const isAddress = (field = "") => /^\s*[a-z][a-z\d+.-]*:\/\//i.test(field);

/** An address without a delimiter in its host and without a second address behind it */
const WHOLE_ADDRESS = /^[^\s:]+:\/\/[^\s/?#,;]*(?:[/?#](?!\S*[,;]https?:)\S*)?$/i;
/**
 * In tables without column names, a word like this behind an address is a title or a tag, not a part of the address.
 */
const WORD_AFTER_ADDRESS = /[,;]\p{L}+$/u;

interface Columns {
  width: number;
  /** The column of the addresses */
  place: number;
  hasNames: boolean;
}

function columnsOf(rows: readonly string[][]): Columns {
  // A plain list of addresses, whose first one may contain commas
  const isList =
    isAddress(rows[0]?.[0]) &&
    rows.some((row) => row.length === 1) &&
    rows.every((row) => !/\S\s+\S/.test(row.join()) && !WORD_AFTER_ADDRESS.test(row.join()));
  const width = isList ? 1 : (rows[0]?.length ?? 0);
  const links = rows.filter((row) => row.some(isAddress));
  const whole = links.filter((row) => row.length === width);
  // Some programs write the address twice if there is no title.
  const sample = whole.find((row) => row.filter(isAddress).length === 1) ?? whole[0] ?? links[0];
  // If every row contains commas, so may the first title.
  const place = Math.min(sample?.findIndex(isAddress) ?? 0, width - 1);
  return { width, place, hasNames: width > 1 && !rows[0]?.some(isAddress) };
}

/**
 * A comma in a text is followed by a space. Joins fields that were split at such a comma, as long as there are more
 * fields than columns.
 */
function joinWords(row: readonly string[], width: number, delimiter: string): string[] {
  const fields: string[] = [];
  for (const [index, field] of row.entries()) {
    const last = fields.at(-1);
    const isTooMany = fields.length + row.length - index > width;
    const isContinued = isTooMany && last && /^\s+\S/.test(field) && ![last, field].some(isAddress);
    if (isContinued) fields.splice(-1, 1, last + delimiter + field);
    else fields.push(field);
  }
  return fields;
}

/**
 * The field in which the title behind an address begins. Parts without spaces or words still belong to the address,
 * except numbers such as "1,000".
 */
function titleAfterAddress(row: readonly string[]): number {
  // The address may consist of the host alone.
  if (!WHOLE_ADDRESS.test(`${row[0]},`)) return 1;
  const isTitle = (field: string, index: number) =>
    index > 0 && (/\s|^\p{L}*(?::|$)/u.test(field) || /^\d{1,3},\d{3}\s/.test(`${field},${row[index + 1]}`));
  const title = row.findIndex(isTitle);
  return title < 0 ? row.length - 1 : title;
}

/**
 * Joins fields so that each row has as many as the table has columns, as far as the addresses show which ones belong
 * together.
 */
export function joinCutFields(cut: readonly string[][], delimiter: string): string[][] {
  const rows = cut.map((row) => joinWords(row, cut[0]!.length, delimiter));
  const { hasNames, place, width } = columnsOf(rows);
  const join = (fields: readonly string[]) =>
    fields
      .join(delimiter)
      .trim()
      .replace(/[,;]+$/, "");
  return rows.map((row) => {
    const at = row.findIndex((field, index) => index >= place && isAddress(field));
    if (row.length <= width || at < 0) return row;
    // If the address is further right than in other rows, the title before it contains delimiters.
    const more = at - place;
    const before = place ? [row.slice(0, more + 1).join(delimiter), ...row.slice(more + 1, at)] : [];
    const address = join(row.slice(at));
    const isWhole = WHOLE_ADDRESS.test(address) && (hasNames || !WORD_AFTER_ADDRESS.test(address));
    if (place === width - 1 && isWhole) return [...before, address];
    if (width === 2 && at === 0) {
      const title = titleAfterAddress(row);
      return [join(row.slice(0, title)), join(row.slice(title))];
    }
    return place > 0 && row.length - width === more ? [...before, ...row.slice(at)] : row;
  });
}
