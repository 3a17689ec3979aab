/**
 * The folders of an account in the form that the navigator uses: each with its path from the root, as a list and by id.
 * Pure functions, which return neutral results for invalid input.
 */
import { cleanFolderNames } from "./pending-names.ts";
import type { NavigatorLocation } from "./types.ts";

export interface FolderMapEntry {
  readonly id: number;
  /** Null for the root */
  readonly parentId: number | null;
  readonly name: string;
  /** The names from the root down, separated by " / " */
  readonly path: string;
  readonly label: string;
  /** From the root to the folder itself */
  readonly pathIds: readonly number[];
}

export type FolderIndex = Readonly<Record<number, FolderMapEntry>>;

const ROOT = 0;
export const PATH_SEPARATOR = " / ";

/**
 * Compares names in the order that users expect. A shared instance, because creating one takes longer than comparing.
 */
export const textOrder = new Intl.Collator().compare;

type NamedFolder = Omit<FolderMapEntry, "path" | "pathIds">;

/** All folders, sorted by path. If parents are missing or form a cycle, the path still starts at the root. */
export function buildFolderMap(
  locations: readonly NavigatorLocation[] = [],
  rootLabel = "Home",
  untitledLabel = "Untitled folder",
): FolderMapEntry[] {
  const folders = new Map<number, NamedFolder>();
  folders.set(ROOT, { id: ROOT, parentId: null, name: rootLabel, label: rootLabel });
  for (const { id: givenId, label, name: givenName, parentId } of locations) {
    const id = Number(givenId);
    if (!Number.isFinite(id)) continue;
    const name = String(givenName || label || "").trim() || (id === ROOT ? rootLabel : untitledLabel);
    folders.set(id, { id, parentId: id === ROOT ? null : Number(parentId) || ROOT, name, label: label || name });
  }
  const ways = new Map<number, readonly number[]>([[ROOT, [ROOT]]]);
  const nameOf = (id: number) => folders.get(id)!.name;
  const entries = [...folders.values()].map((folder) => {
    const pathIds = pathTo(folder, folders, ways);
    return { ...folder, pathIds, path: pathIds.map(nameOf).join(PATH_SEPARATOR) };
  });
  // Lists are usually sorted already, which makes this fast.
  return entries.sort((one, other) => textOrder(one.path, other.path) || one.id - other.id);
}

/** The ids from the root to a folder. Those of its ancestors are calculated on the way and cached. */
function pathTo(
  folder: NamedFolder,
  folders: ReadonlyMap<number, NamedFolder>,
  ways: Map<number, readonly number[]>,
): readonly number[] {
  const climbed: number[] = [];
  let at: NamedFolder | undefined = folder;
  while (at && !ways.has(at.id) && !climbed.includes(at.id)) {
    climbed.push(at.id);
    at = folders.get(at.parentId ?? ROOT);
  }
  // Not cached, because a cycle looks different from each of its folders.
  if (at && !ways.has(at.id)) return [ROOT, ...climbed.reverse()];
  let way = ways.get(at?.id ?? ROOT)!;
  for (const id of climbed.reverse()) {
    way = [...way, id];
    ways.set(id, way);
  }
  return way;
}

/** The entries by id */
export function indexFoldersById(entries: readonly FolderMapEntry[]): FolderIndex {
  return Object.fromEntries(entries.map((entry) => [entry.id, entry]));
}

/** The direct subfolders of a folder, by name */
export function childFolders(parentId: number | string, entries: readonly FolderMapEntry[]): FolderMapEntry[] {
  const parent = Number(parentId);
  return entries
    .filter((entry) => entry.parentId === parent)
    .sort((one, other) => textOrder(one.name, other.name) || one.id - other.id);
}

/** A folder and its siblings; for the root and unknown ids, the folders in the root */
export function siblingFolders(
  id: number,
  entries: readonly FolderMapEntry[],
  byId: FolderIndex = indexFoldersById(entries),
): FolderMapEntry[] {
  const folder = byId[id] ?? byId[ROOT];
  return folder ? childFolders(folder.parentId ?? ROOT, entries) : [];
}

/** The entries for those ids that are known, in the same order */
export function foldersForIds(ids: readonly number[], byId: FolderIndex): FolderMapEntry[] {
  return ids.flatMap((id) => byId[id] ?? []);
}

/** The names of a bookmark's location including new folders, for requesting suggestions */
export function recommendationFolderContext(
  id: number,
  newNames: readonly string[],
  byId: FolderIndex,
): { parentFolderName: string; ancestorFolderNames: string[] } {
  const folder = byId[id] ?? byId[ROOT];
  const existing = (folder?.pathIds ?? []).filter((each) => each !== ROOT).flatMap((each) => byId[each]?.name || []);
  const names = [...existing, ...cleanFolderNames(newNames)];
  return { parentFolderName: names.at(-1) ?? "", ancestorFolderNames: names.slice(0, -1) };
}
