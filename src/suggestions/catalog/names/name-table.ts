/** The format of the files in `de/`, `es/` and `fr/`: names by the id of their topic, or by the English template */
export type NameTable = Readonly<Record<string, string>>;

/** Combines the files of all sections into one table. */
export function joinedTables(files: Readonly<Record<string, NameTable>>): NameTable {
  return Object.assign({}, ...Object.values(files));
}
