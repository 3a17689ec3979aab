/** Puts the tables of all areas together. No name may stand in two of them: one would silently take the other's place. */

type Merged<Tables extends readonly object[]> = Tables extends readonly [infer First, ...infer Rest extends object[]]
  ? First & Merged<Rest>
  : unknown;

type Twice<Tables extends readonly object[]> = Tables extends readonly [infer First, ...infer Rest extends object[]]
  ? (keyof First & keyof Merged<Rest>) | Twice<Rest>
  : never;

type Members<Table> = { [Name in keyof Table]: Table[Name] };

/** One table with everything in it. A name that stands in two areas is an error of the types, and of the start. */
export function mergeAreas<Tables extends object[]>(
  ...areas: Tables
): [Twice<Tables>] extends [never] ? Members<Merged<Tables>> : { "in two areas": Twice<Tables> } {
  const all: Record<string, unknown> = {};
  for (const [name, entry] of areas.flatMap(Object.entries)) {
    if (Object.hasOwn(all, name)) throw new Error(`"${name}" stands in two areas.`);
    all[name] = entry;
  }
  return all as ReturnType<typeof mergeAreas<Tables>>;
}
