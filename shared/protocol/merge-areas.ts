/**
 * Merges the tables of all areas. A name in two tables is an error, because one entry would silently replace the other.
 */

type Merged<Tables extends readonly object[]> = Tables extends readonly [infer First, ...infer Rest extends object[]]
  ? First & Merged<Rest>
  : unknown;

type Twice<Tables extends readonly object[]> = Tables extends readonly [infer First, ...infer Rest extends object[]]
  ? (keyof First & keyof Merged<Rest>) | Twice<Rest>
  : never;

type Members<Table> = { [Name in keyof Table]: Table[Name] };

/** Returns a table with all entries. If a name is defined twice, the types don't match, and the call throws. */
export function mergeAreas<Tables extends object[]>(
  ...areas: Tables
): [Twice<Tables>] extends [never] ? Members<Merged<Tables>> : { "in two areas": Twice<Tables> } {
  const all: Record<string, unknown> = {};
  for (const [name, entry] of areas.flatMap(Object.entries)) {
    if (Object.hasOwn(all, name)) throw new Error(`"${name}" is declared in two areas.`);
    all[name] = entry;
  }
  return all as ReturnType<typeof mergeAreas<Tables>>;
}
