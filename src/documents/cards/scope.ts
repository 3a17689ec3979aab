/** Which bookmarks a document may refer to: those below the folder in which it is read */
import {
  childrenInOrder,
  FOLDER,
  LINK,
  locateStackItem,
  type StackMap,
  type StackRecord,
} from "../../../shared/bookmarks/index.ts";

const isPlainFolder = ({ is_url, objWebFeed }: StackRecord) => is_url === FOLDER && !objWebFeed;

/** Whether a record is a bookmark that a card can show */
function isPlainBookmark({ is_url, objWebFeed, value }: StackRecord): boolean {
  return is_url === LINK && Boolean(value) && !objWebFeed;
}

/** The public collection that contains an item; undefined if there is none */
export function collectionOf(tree: StackMap, { parent_id }: StackRecord): number | undefined {
  const seen = new Set<number>();
  for (let id = parent_id; !seen.has(id); ) {
    seen.add(id);
    const folder = locateStackItem(tree, id)?.item;
    if (!folder) return undefined;
    if (folder.objWebFeed) return id;
    id = folder.parent_id;
  }
  return undefined;
}

/** The current data of a bookmark if it is still below the folder, with only plain folders in between */
export function bookmarkBelow(tree: StackMap, root: number, id: number): StackRecord | undefined {
  const bookmark = locateStackItem(tree, id)?.item;
  if (!bookmark || !isPlainBookmark(bookmark)) return undefined;
  const seen = new Set<number>();
  for (let parent = bookmark.parent_id; parent !== root; ) {
    const folder = locateStackItem(tree, parent)?.item;
    if (!folder || !isPlainFolder(folder) || seen.has(parent)) return undefined;
    seen.add(parent);
    parent = folder.parent_id;
  }
  return bookmark;
}

/** All folders and bookmarks below a folder, parents first */
export function itemsBelow(tree: StackMap, root: number, seen = new Set<number>()): StackRecord[] {
  seen.add(root);
  return childrenInOrder(tree, root).flatMap((record) => {
    if (!isPlainFolder(record)) return isPlainBookmark(record) ? [record] : [];
    return seen.has(record.stack_id) ? [] : [record, ...itemsBelow(tree, record.stack_id, seen)];
  });
}
