/** Finds folders by what somebody types of their names. */
import { type FolderMapEntry, PATH_SEPARATOR } from "./folder-map.ts";

export interface FoundFolder extends FolderMapEntry {
  readonly searchScore: number;
}

interface SearchedFolder {
  entry: FolderMapEntry;
  name: string;
  path: string;
}

const ROOT = 0;
const BETWEEN_TERMS = /[\s/›>]+/;

/** Folding thousands of names takes longer than looking through them, so it is done once for each map, not for each letter. */
const searched = new WeakMap<readonly FolderMapEntry[], SearchedFolder[]>();
const foldedNames = new WeakMap<FolderMapEntry, string>();
/** So many names are folded before somebody looks at the clock. */
const NAMES_A_TURN = 100;

/** The text without its accents, its cases and what else makes no difference to whoever looks for it. */
export function foldSearchText(text: unknown): string {
  const letters = String(text ?? "")
    .normalize("NFKD")
    .replace(/[\u0300-\u036f]/g, "");
  // By way of capitals "ß" becomes "ss".
  return letters.toUpperCase().toLowerCase().trim();
}

function foldedName(entry: FolderMapEntry): string {
  const known = foldedNames.get(entry);
  if (known !== undefined) return known;
  const name = foldSearchText(entry.name);
  foldedNames.set(entry, name);
  return name;
}

/** Does ahead of the first letter what takes long, while there is time. Answers where to go on, or nothing at the end. */
export function prepareSearch(
  entries: readonly FolderMapEntry[],
  from: number,
  hasTime: () => boolean,
): number | undefined {
  let next = from;
  while (next < entries.length) {
    for (const entry of entries.slice(next, next + NAMES_A_TURN)) foldedName(entry);
    next += NAMES_A_TURN;
    if (!hasTime()) return next;
  }
  foldersToSearch(entries);
  return undefined;
}

/** All folders but the root, ready to be searched. */
function foldersToSearch(entries: readonly FolderMapEntry[]): SearchedFolder[] {
  const known = searched.get(entries);
  if (known) return known;
  const names = new Map(entries.map((entry) => [entry.id, foldedName(entry)]));
  const folders = entries
    .filter(({ id }) => id !== ROOT)
    .map((entry) => ({
      entry,
      name: names.get(entry.id)!,
      path: entry.pathIds.map((id) => names.get(id) ?? "").join(PATH_SEPARATOR),
    }));
  searched.set(entries, folders);
  return folders;
}

function scoreOf({ entry, name, path }: SearchedFolder, query: string): number {
  const ofName = name === query ? 100 : name.startsWith(query) ? 70 : name.includes(query) ? 45 : 0;
  // Folders near the root come first.
  return ofName + (path.includes(query) ? 25 : 0) + Math.max(0, 20 - entry.pathIds.length);
}

/**
 * The folders whose paths hold every word of a query, the best first, and equally good ones in the order of the map. Words end at
 * blanks and slashes.
 */
export function searchFolders(query: string, entries: readonly FolderMapEntry[], limit = 8): FoundFolder[] {
  const folded = foldSearchText(query);
  if (!folded) return [];
  const terms = folded.split(BETWEEN_TERMS).filter(Boolean);
  const best: FoundFolder[] = [];
  for (const folder of foldersToSearch(entries)) {
    if (!terms.every((term) => folder.path.includes(term))) continue;
    const searchScore = scoreOf(folder, folded);
    const place = best.findLastIndex((other) => other.searchScore >= searchScore) + 1;
    if (place >= limit) continue;
    best.splice(place, 0, { ...folder.entry, searchScore });
    best.length = Math.min(best.length, limit);
  }
  return best;
}
