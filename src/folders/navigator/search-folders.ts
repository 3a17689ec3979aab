/** Finds folders by the typed part of their path. */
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

/** Normalized names, cached per map, because normalizing thousands of them takes longer than searching */
const searched = new WeakMap<readonly FolderMapEntry[], SearchedFolder[]>();
const foldedNames = new WeakMap<FolderMapEntry, string>();
/** How many names are normalized before checking the time */
const NAMES_PER_STEP = 100;

/** The text without accents, upper case, and other differences that don't matter for a search */
export function foldSearchText(text: unknown): string {
  const letters = String(text ?? "")
    .normalize("NFKD")
    .replace(/[\u0300-\u036f]/g, "");
  // Converting to upper case first turns "ß" into "ss", but also a last "σ" into "ς".
  return letters.toUpperCase().toLowerCase().replaceAll("ς", "σ").trim();
}

function foldedName(entry: FolderMapEntry): string {
  const known = foldedNames.get(entry);
  if (known !== undefined) return known;
  const name = foldSearchText(entry.name);
  foldedNames.set(entry, name);
  return name;
}

/**
 * Prepares the search before the first letter is typed, as long as there is time. Returns where to continue, undefined
 * when everything is prepared.
 */
function prepareSearch(entries: readonly FolderMapEntry[], from: number, hasTime: () => boolean): number | undefined {
  let next = from;
  while (next < entries.length) {
    for (const entry of entries.slice(next, next + NAMES_PER_STEP)) foldedName(entry);
    next += NAMES_PER_STEP;
    if (!hasTime()) return next;
  }
  foldersToSearch(entries);
  return undefined;
}

/** Prepares the search in short steps while the browser is idle. */
export function prepareSearchInSteps(entries: readonly FolderMapEntry[], from = 0): void {
  requestIdleCallback(
    (deadline) => {
      const next = prepareSearch(entries, from, () => deadline.timeRemaining() > 2);
      if (next !== undefined) prepareSearchInSteps(entries, next);
    },
    { timeout: 100 },
  );
}

/** All folders except the root, prepared for searching */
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
  // Prefer folders near the root.
  return ofName + (path.includes(query) ? 25 : 0) + Math.max(0, 20 - entry.pathIds.length);
}

/**
 * The folders whose paths contain every word of a query, best match first, otherwise in the order of the map. Words are
 * separated by spaces and slashes.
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
