/** The folders of a tree, each with the way there. Free of the DOM: pages and the worker read trees with it. */
import { FOLDER, isPublicItem, ROOT_ID, type StackMap, type StackRecord } from "../../../shared/bookmarks/index.ts";
import type { FolderLocation } from "../types.ts";

const SEPARATOR = " › ";
const inTextOrder = new Intl.Collator().compare;

/**
 * Whether somebody can put something into a folder. An opened collection of somebody else looks like one, and so do the folders
 * in it, but each save there would be refused.
 */
function isOwnFolder(record: StackRecord): boolean {
  return Number(record.is_url) === FOLDER && !isPublicItem(record) && !record.webfeed_source;
}

function ownFolders(tree: StackMap): Map<number, StackRecord> {
  const records = Object.values(tree).flatMap((children) => Object.values(children ?? {}).map((entry) => entry?.[0]));
  return new Map(
    records
      .filter((record): record is StackRecord => Boolean(record) && isOwnFolder(record))
      .map((record) => [Number(record.stack_id), record]),
  );
}

/** How often each text comes. */
function countOf(texts: Iterable<string>): Map<string, number> {
  const counts = new Map<string, number>();
  for (const text of texts) counts.set(text, (counts.get(text) ?? 0) + 1);
  return counts;
}

/** A folder by its name and the folder in which it lies. */
interface NamedFolder {
  readonly name: string;
  readonly parentId: number;
}

/** The root and all folders of a tree in the order of their paths. */
export function buildFolderLocations(
  tree: StackMap = {},
  rootLabel = "Home",
  untitledLabel = "Untitled folder",
): FolderLocation[] {
  const folders = [...ownFolders(tree)].map(([id, { nickname, parent_id }]): [number, NamedFolder] => [
    id,
    { name: String(nickname ?? "").trim() || untitledLabel, parentId: Number(parent_id) || ROOT_ID },
  ]);
  return locateFolders(new Map(folders), rootLabel).sort((one, other) => inTextOrder(one.path, other.path));
}

/**
 * The root and these folders. Where folders are missing, or lie in each other, each one has a path that
 * ends.
 */
export function locateFolders(folders: ReadonlyMap<number, NamedFolder>, rootLabel: string): FolderLocation[] {
  const sameNames = countOf([...folders.values()].map(({ name }) => name.toLocaleLowerCase()));
  const locations = [...folders.entries()]
    .sort(([one], [other]) => one - other)
    .map(([id, { name, parentId }]) => {
      const names: string[] = [];
      const visited = new Set<number>();
      for (let at = id, folder = folders.get(id); folder && !visited.has(at); ) {
        visited.add(at);
        names.unshift(folder.name);
        at = folder.parentId;
        folder = folders.get(at);
      }
      const way = names.join(SEPARATOR);
      const path = `${rootLabel}${SEPARATOR}${way}`;
      const label = sameNames.get(name.toLocaleLowerCase())! > 1 ? way : name;
      return { id, parentId, name, path, label, displayPath: path, ancestorNames: names.slice(0, -1) };
    });
  const root = {
    id: ROOT_ID,
    name: rootLabel,
    path: rootLabel,
    label: rootLabel,
    displayPath: rootLabel,
    ancestorNames: [],
  };
  const samePaths = countOf(locations.map(({ path }) => path));
  return [root, ...locations].map((location) => {
    if (!(samePaths.get(location.path)! > 1)) return location;
    const suffix = ` (#${location.id})`;
    return { ...location, label: location.label + suffix, displayPath: location.displayPath + suffix };
  });
}
