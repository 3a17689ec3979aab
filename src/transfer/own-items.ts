/** Determines which items of the open tree are exported. */
import {
  childrenInOrder,
  FOLDER,
  isPublicItem,
  LINK,
  type StackMap,
  type StackRecord,
  TEXT_DOCUMENT,
} from "../../shared/bookmarks/index.ts";

/** The name of an item: its title, or the address of a link without one */
export function nameOf({ nickname, value }: StackRecord): string {
  return nickname || value;
}

/**
 * An item as the account stores it. A link to another user's collection only looks like a folder in this page, after it
 * was opened.
 */
export function asOwnItem(item: StackRecord): StackRecord {
  return item.webfeed_source && item.is_url === FOLDER ? { ...item, is_url: LINK } : item;
}

/**
 * The items of a folder that can be exported: no documents, which no other program can read, and nothing of other users
 */
export function ownItems(tree: StackMap, folder: number): StackRecord[] {
  return childrenInOrder(tree, folder)
    .filter((item) => item.is_url !== TEXT_DOCUMENT && !isPublicItem(item))
    .map(asOwnItem);
}

/** The number of text documents that aren't exported */
export function countDocuments(tree: StackMap): number {
  return Object.values(tree)
    .flatMap((children) => Object.values(children))
    .filter(({ 0: item }) => item.is_url === TEXT_DOCUMENT && !isPublicItem(item)).length;
}
