/** What an export takes along of the open tree. */
import {
  childrenInOrder,
  FOLDER,
  isPublicItem,
  LINK,
  type StackMap,
  type StackRecord,
  TEXT_DOCUMENT,
} from "../../shared/bookmarks/index.ts";

/** What an item is called: a link without a title has its address. */
export function nameOf({ nickname, value }: StackRecord): string {
  return nickname || value;
}

/** An item as its owner has it: a link to somebody's collection is a folder only on this page, once it has been opened. */
export function asOwnItem(item: StackRecord): StackRecord {
  return item.webfeed_source && item.is_url === FOLDER ? { ...item, is_url: LINK } : item;
}

/** The items of a folder that can leave: no documents, which no other program reads, and nothing that belongs to others. */
export function ownItems(tree: StackMap, folder: number): StackRecord[] {
  return childrenInOrder(tree, folder)
    .filter((item) => item.is_url !== TEXT_DOCUMENT && !isPublicItem(item))
    .map(asOwnItem);
}

/** How many text documents stay behind. */
export function countDocuments(tree: StackMap): number {
  return Object.values(tree)
    .flatMap((children) => Object.values(children))
    .filter(({ 0: item }) => item.is_url === TEXT_DOCUMENT && !isPublicItem(item)).length;
}
