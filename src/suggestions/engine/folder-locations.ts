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

/**
 * The root and all folders in the order of their paths. A tree that has lost folders, or whose folders lie in each other, gives
 * each one a path that ends.
 */
export function buildFolderLocations(
  tree: StackMap = {},
  rootLabel = "Home",
  untitledLabel = "Untitled folder",
): FolderLocation[] {
  const folders = ownFolders(tree);
  const nameOf = ({ nickname }: StackRecord) => String(nickname ?? "").trim() || untitledLabel;
  const sameNames = countOf([...folders.values()].map((folder) => nameOf(folder).toLocaleLowerCase()));

  const locations = [...folders.entries()]
    .sort(([one], [other]) => one - other)
    .map(([id, folder]) => {
      const names: string[] = [];
      const visited = new Set<number>();
      for (let at: StackRecord | undefined = folder; at && !visited.has(Number(at.stack_id)); ) {
        visited.add(Number(at.stack_id));
        names.unshift(nameOf(at));
        at = folders.get(Number(at.parent_id));
      }
      const name = names.at(-1)!;
      const way = names.join(SEPARATOR);
      const path = `${rootLabel}${SEPARATOR}${way}`;
      return {
        id,
        parentId: Number(folder.parent_id) || ROOT_ID,
        name,
        path,
        label: sameNames.get(name.toLocaleLowerCase())! > 1 ? way : name,
        displayPath: path,
        ancestorNames: names.slice(0, -1),
      };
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
  return [root, ...locations]
    .map((location) => {
      if (!(samePaths.get(location.path)! > 1)) return location;
      const suffix = ` (#${location.id})`;
      return { ...location, label: location.label + suffix, displayPath: location.displayPath + suffix };
    })
    .sort((one, other) => inTextOrder(one.path, other.path));
}
