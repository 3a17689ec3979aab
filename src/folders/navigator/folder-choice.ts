/** What is chosen in a navigator: an existing folder, and the names of those that are yet to be made in it. Free of the DOM. */
import {
  buildFolderMap,
  type FolderIndex,
  type FolderMapEntry,
  indexFoldersById,
  PATH_SEPARATOR,
} from "./folder-map.ts";
import { cleanFolderNames, moveFolderName } from "./pending-names.ts";
import type { FolderNavigatorSelection, NavigatorLocation } from "./types.ts";

export interface FolderMap {
  readonly entries: readonly FolderMapEntry[];
  readonly byId: FolderIndex;
  /** The names of all folders but the root, in small letters. */
  readonly names: ReadonlySet<string>;
}

/** A folder that is yet to be made. Two may have one name. */
export interface PendingFolder {
  name: string;
}

const ROOT = 0;

/** One map for each list of folders and name of its root: forms open often, and trees change seldom. */
const maps = new WeakMap<readonly NavigatorLocation[], Map<string, FolderMap>>();

/** The folders of a list with a name for the root, and one for those without. */
export function folderMapOf(
  locations: readonly NavigatorLocation[],
  rootLabel: string,
  untitledLabel: string,
): FolderMap {
  const known = maps.get(locations) ?? new Map<string, FolderMap>();
  maps.set(locations, known);
  const key = JSON.stringify([rootLabel, untitledLabel]);
  let map = known.get(key);
  if (!map) {
    const named = locations.map((location) =>
      Number(location.id) === ROOT ? { ...location, name: rootLabel, label: rootLabel } : location,
    );
    const entries = buildFolderMap(named, rootLabel, untitledLabel);
    const names = entries.filter(({ id }) => id !== ROOT).map(({ name }) => name.toLocaleLowerCase());
    map = { entries, byId: indexFoldersById(entries), names: new Set(names) };
    known.set(key, map);
  }
  return map;
}

export class FolderChoice {
  map: FolderMap = { entries: [], byId: {}, names: new Set() };
  /** The outermost first. */
  pending: readonly PendingFolder[] = [];
  /** What stands in the field. */
  typed = "";
  /** What is typed finds folders, and never names new ones. */
  existingOnly = false;
  #folderId = ROOT;

  get folderId(): number {
    return this.#folderId;
  }

  /** The chosen existing folder; nothing before there are any. */
  get folder(): FolderMapEntry | undefined {
    return this.map.byId[this.#folderId] ?? this.map.byId[ROOT];
  }

  /** The folders from the root down to the chosen one. */
  get way(): FolderMapEntry[] {
    return (this.folder?.pathIds ?? []).flatMap((id) => this.map.byId[id] ?? []);
  }

  get names(): string[] {
    return this.pending.map(({ name }) => name);
  }

  get selection(): FolderNavigatorSelection {
    const { folder, names } = this;
    const newFolderName = this.existingOnly ? "" : this.typed.trim();
    const newFolderNames = newFolderName ? [...names, newFolderName] : names;
    const parentId = folder?.id ?? ROOT;
    return {
      kind: newFolderNames.length ? "new" : "existing",
      parentId,
      folderId: newFolderNames.length ? null : parentId,
      virtualFolderNames: names,
      newFolderNames,
      newFolderName,
      path: [folder?.path, ...newFolderNames].filter(Boolean).join(PATH_SEPARATOR),
    };
  }

  has(id: number): boolean {
    return this.map.byId[id] !== undefined;
  }

  /** Chooses an existing folder, or the root for one that isn't known. Names of new ones belonged to the other. */
  choose(id: number, newNames: unknown = []): void {
    this.#folderId = this.has(id) ? id : ROOT;
    this.pending = cleanFolderNames(newNames).map((name) => ({ name }));
  }

  /** Takes the folders of a tree that has changed. Answers whether the chosen one is gone, and the nearest above it chosen. */
  follow(map: FolderMap): boolean {
    const way = this.folder?.pathIds ?? [];
    this.map = map;
    if (this.has(this.#folderId)) return false;
    this.#folderId = way.findLast((id) => this.has(id)) ?? ROOT;
    return true;
  }

  /** Puts a new folder into the innermost one. */
  add(name: string): PendingFolder {
    const folder = { name };
    this.pending = [...this.pending, folder];
    return folder;
  }

  remove(folder: PendingFolder): void {
    this.pending = this.pending.filter((each) => each !== folder);
  }

  /** Moves a new folder to another place; answers whether that changes the order of names. */
  move(from: number, to: number): boolean {
    const moved = moveFolderName(this.names, from, to);
    if (moved.every((name, index) => name === this.pending[index]?.name)) return false;
    this.pending = this.pending.toSpliced(from, 1).toSpliced(to, 0, this.pending[from]!);
    return true;
  }
}
