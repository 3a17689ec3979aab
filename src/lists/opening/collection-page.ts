/**
 * The pages of the public collections that links of the open account lead to. Items below such a link belong to
 * somebody else, and have their addresses on that page.
 */
import { isPublicItem, locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { COLLECTION_PATH } from "../../../shared/protocol/index.ts";
import { account, isPublicPage } from "../../server/state/index.ts";

/** Returns the address of a collection's page, given the collection's name in addresses. */
export function collectionPageAddress(path: string): string {
  return new URL(COLLECTION_PATH + encodeURIComponent(path), account.webFeedBase).href;
}

/** The name of the collection that a link leads to; undefined for other items */
export function collectionNameOfLink({ objWebFeed, webfeed_source }: StackRecord): string | undefined {
  return objWebFeed?.path || webfeed_source || undefined;
}

/** The name of the collection that contains somebody else's item; undefined for the account's own items */
export function collectionNameOfItem(record: StackRecord): string | undefined {
  if (!isPublicItem(record) || isPublicPage()) return undefined;
  const seen = new Set<number>();
  for (let id = record.parent_id; !seen.has(id); ) {
    seen.add(id);
    const folder = locateStackItem(account.stack, id)?.item;
    if (!folder) return undefined;
    const path = collectionNameOfLink(folder);
    if (path) return path;
    id = folder.parent_id;
  }
  return undefined;
}
