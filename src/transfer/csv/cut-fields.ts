/**
 * Puts fields together again that a program has cut by not quoting them: there, the commas of titles and addresses look like the ends of
 * fields. For the parser of tables.
 */

export const isAddress = (field = "") => /^\s*[a-z][a-z\d+.-]*:\/\//i.test(field);

/** Its host holds no delimiter, and no other address follows. */
const WHOLE_ADDRESS = /^[^\s:]+:\/\/[^\s/?#,;]*(?:[/?#](?!\S*[,;]https?:)\S*)?$/i;
/** Where no column has a name, this is a title or a tag behind an address, and no part of it. */
const WORD_BEHIND = /[,;]\p{L}+$/u;

interface Columns {
  width: number;
  /** Where the address stands. */
  place: number;
  hasNames: boolean;
}

function columnsOf(rows: readonly string[][]): Columns {
  // A list of addresses may begin with one that holds commas.
  const isList =
    isAddress(rows[0]?.[0]) &&
    rows.some((row) => row.length === 1) &&
    rows.every((row) => !/\S\s+\S/.test(row.join()) && !WORD_BEHIND.test(row.join()));
  const width = isList ? 1 : (rows[0]?.length ?? 0);
  const links = rows.filter((row) => row.some(isAddress));
  const whole = links.filter((row) => row.length === width);
  // Where there is no title, some programs write the address twice.
  const sample = whole.find((row) => row.filter(isAddress).length === 1) ?? whole[0] ?? links[0];
  // Where each row holds commas, the first title may have some, too.
  const place = Math.min(sample?.findIndex(isAddress) ?? 0, width - 1);
  return { width, place, hasNames: width > 1 && !rows[0]?.some(isAddress) };
}

/** In words, a blank stands behind a comma. Fields that such a comma has cut go together again, as long as there are more than columns. */
function joinWords(row: readonly string[], width: number, delimiter: string): string[] {
  const fields: string[] = [];
  for (const [index, field] of row.entries()) {
    const last = fields.at(-1);
    const isTooMany = fields.length + row.length - index > width;
    const goesOn = isTooMany && last && /^\s+\S/.test(field) && ![last, field].some(isAddress);
    if (goesOn) fields.splice(-1, 1, last + delimiter + field);
    else fields.push(field);
  }
  return fields;
}

/** Where the title begins behind an address. What has neither blanks nor words still belongs to that, unless it is a number such as "1,000". */
function titleBehind(row: readonly string[]): number {
  // The address may be a host alone.
  if (!WHOLE_ADDRESS.test(`${row[0]},`)) return 1;
  const isTitle = (field: string, index: number) =>
    index > 0 && (/\s|^\p{L}*(?::|$)/u.test(field) || /^\d{1,3},\d{3}\s/.test(`${field},${row[index + 1]}`));
  const title = row.findIndex(isTitle);
  return title < 0 ? row.length - 1 : title;
}

/** The rows of a table with as many fields as it has columns, as far as their addresses tell which ones belong together. */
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
    // Where the address stands further right than in other rows, the title before it holds delimiters.
    const more = at - place;
    const before = place ? [row.slice(0, more + 1).join(delimiter), ...row.slice(more + 1, at)] : [];
    const address = join(row.slice(at));
    const isWhole = WHOLE_ADDRESS.test(address) && (hasNames || !WORD_BEHIND.test(address));
    if (place === width - 1 && isWhole) return [...before, address];
    if (width === 2 && at === 0) {
      const title = titleBehind(row);
      return [join(row.slice(0, title)), join(row.slice(title))];
    }
    return place > 0 && row.length - width === more ? [...before, ...row.slice(at)] : row;
  });
}
