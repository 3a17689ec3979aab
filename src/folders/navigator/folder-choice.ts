/** The selection in a navigator: an existing folder, and the names of new ones inside it. Doesn't use the DOM. */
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
  /** The names of all folders except the root, in lower case */
  readonly names: ReadonlySet<string>;
}

/** A folder that hasn't been created yet. Two can have the same name. */
export interface PendingFolder {
  name: string;
}

const ROOT = 0;

/** One map for each list of folders and name of the root, because forms open often, but trees rarely change */
const maps = new WeakMap<readonly NavigatorLocation[], Map<string, FolderMap>>();

/** The folders of a list, with names for the root and for untitled folders */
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
  /** Outermost first */
  pending: readonly PendingFolder[] = [];
  /** The text in the field */
  typed = "";
  /** Typing finds folders, but can't create new ones. */
  existingOnly = false;
  #folderId = ROOT;

  get folderId(): number {
    return this.#folderId;
  }

  /** The selected existing folder; undefined until there are any */
  get folder(): FolderMapEntry | undefined {
    return this.map.byId[this.#folderId] ?? this.map.byId[ROOT];
  }

  /** The folders from the root to the selected one */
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

  /**
   * Selects an existing folder, or the root if it is unknown. Replaces the names of new folders, which belonged to the
   * previous one.
   */
  choose(id: number, newNames: unknown = []): void {
    this.#folderId = this.has(id) ? id : ROOT;
    this.pending = cleanFolderNames(newNames).map((name) => ({ name }));
  }

  /**
   * Adopts a changed tree. If the chosen folder no longer exists, chooses the nearest remaining folder that contained
   * it, and returns true.
   */
  follow(map: FolderMap): boolean {
    const way = this.folder?.pathIds ?? [];
    this.map = map;
    if (this.has(this.#folderId)) return false;
    this.#folderId = way.findLast((id) => this.has(id)) ?? ROOT;
    return true;
  }

  /** Adds a new folder inside the innermost one. */
  add(name: string): PendingFolder {
    const folder = { name };
    this.pending = [...this.pending, folder];
    return folder;
  }

  remove(folder: PendingFolder): void {
    this.pending = this.pending.filter((each) => each !== folder);
  }

  /** Moves a new folder to another position. Returns whether that changes the order of the names. */
  move(from: number, to: number): boolean {
    const moved = moveFolderName(this.names, from, to);
    if (moved.every((name, index) => name === this.pending[index]?.name)) return false;
    this.pending = this.pending.toSpliced(from, 1).toSpliced(to, 0, this.pending[from]!);
    return true;
  }
}
