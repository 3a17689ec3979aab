/** The folders of a tree, each with its path. Doesn't use the DOM, because it runs in pages and in the worker. */
import { FOLDER, isPublicItem, ROOT_ID, type StackMap, type StackRecord } from "../../../shared/bookmarks/index.ts";
import type { FolderLocation } from "../types.ts";

const SEPARATOR = " › ";
const inTextOrder = new Intl.Collator().compare;

/**
 * Whether the user can save items in a folder. An open collection of another user and its subfolders look like folders,
 * but the server would refuse every save.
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

/** Counts how often each text occurs. */
function countOf(texts: Iterable<string>): Map<string, number> {
  const counts = new Map<string, number>();
  for (const text of texts) counts.set(text, (counts.get(text) ?? 0) + 1);
  return counts;
}

/** A folder with its name and parent */
interface NamedFolder {
  readonly name: string;
  readonly parentId: number;
}

/** The root and all folders of a tree, sorted by path */
export function buildFolderLocations(
  tree: StackMap = {},
  rootLabel = "Home",
  untitledLabel = "Untitled folder",
): FolderLocation[] {
  const folders = [...ownFolders(tree)].map(([id, { nickname, parent_id }]): [number, NamedFolder] => [
    id,
    { name: String(nickname ?? "").trim() || untitledLabel, parentId: Number(parent_id) || ROOT_ID },
  ]);
  return new FolderLocator(rootLabel)
    .locate(downwards(new Map(folders)))
    .sort((one, other) => inTextOrder(one.path, other.path));
}

/** Sorts folders so that each comes after its parent. Cycles are broken at one of their folders. */
export function downwards<Folder extends NamedFolder>(folders: ReadonlyMap<number, Folder>): Map<number, Folder> {
  const placed = new Map<number, Folder>();
  const seen = new Set<number>();
  for (const start of folders.keys()) {
    const way: number[] = [];
    for (let at = start; !seen.has(at) && folders.has(at); at = folders.get(at)!.parentId) {
      seen.add(at);
      way.push(at);
    }
    for (const id of way.reverse()) placed.set(id, folders.get(id)!);
  }
  return placed;
}

/** The path to a folder */
interface Way {
  readonly folder: NamedFolder;
  readonly above: Way | undefined;
  /** The names of the folders above, from the top down */
  readonly names: readonly string[];
  readonly text: string;
  readonly path: string;
  /** The folder's name without differences in capitalization */
  readonly plainName: string;
}

/** Describes folders by their paths. In a large account, only a few change at a time, so the others are reused. */
export class FolderLocator {
  readonly #rootLabel: string;
  #ways: ReadonlyMap<number, Way> = new Map();

  constructor(rootLabel: string) {
    this.#rootLabel = rootLabel;
  }

  /**
   * The root and these folders, which have to be in the order of `downwards`. A changed folder must be a new object.
   */
  locate(folders: ReadonlyMap<number, NamedFolder>): FolderLocation[] {
    const ways = new Map<number, Way>();
    for (const [id, folder] of folders) {
      const above = ways.get(folder.parentId);
      const known = this.#ways.get(id);
      ways.set(id, known?.folder === folder && known.above === above ? known : this.#wayTo(folder, above));
    }
    this.#ways = ways;
    const all = [...ways.values()];
    const sameNames = countOf(all.map(({ plainName }) => plainName));
    const samePaths = countOf(all.map(({ path }) => path));
    const locations = [...ways]
      .sort(([one], [other]) => one - other)
      .map(([id, { folder, names, path, plainName, text }]) => {
        const { name, parentId } = folder;
        const label = sameNames.get(plainName)! > 1 ? text : name;
        const location = { id, parentId, name, path, label, displayPath: path, ancestorNames: names };
        if (samePaths.get(path)! > 1) {
          location.label += ` (#${id})`;
          location.displayPath += ` (#${id})`;
        }
        return location;
      });
    const name = this.#rootLabel;
    return [{ id: ROOT_ID, name, path: name, label: name, displayPath: name, ancestorNames: [] }, ...locations];
  }

  #wayTo(folder: NamedFolder, above: Way | undefined): Way {
    const { name } = folder;
    const names = above ? [...above.names, above.folder.name] : [];
    const text = [...names, name].join(SEPARATOR);
    const path = `${this.#rootLabel}${SEPARATOR}${text}`;
    return { folder, above, names, text, path, plainName: name.toLocaleLowerCase() };
  }
}
