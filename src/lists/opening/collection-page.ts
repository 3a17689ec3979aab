/**
 * The pages of the public collections to which links of the open account lead. What the lists show below such a link is somebody
 * else's, and has its address there.
 */
import { isPublicItem, locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { COLLECTION_PATH } from "../../../shared/protocol/index.ts";
import { account, isPublicPage } from "../../server/state/index.ts";

/** The address of a collection's page, by its name in addresses. */
export function collectionPage(path: string): string {
  return new URL(COLLECTION_PATH + encodeURIComponent(path), account.webFeedBase).href;
}

/** The name in addresses of the collection that a link leads to; nothing for other items. */
export function collectionBehind({ objWebFeed, webfeed_source }: StackRecord): string | undefined {
  return objWebFeed?.path || webfeed_source || undefined;
}

/** The name in addresses of the collection that an item of somebody else lies in; nothing for the account's own items. */
export function collectionAround(record: StackRecord): string | undefined {
  if (!isPublicItem(record) || isPublicPage()) return undefined;
  const seen = new Set<number>();
  for (let id = record.parent_id; !seen.has(id); ) {
    seen.add(id);
    const folder = locateStackItem(account.stack, id)?.item;
    if (!folder) return undefined;
    const path = collectionBehind(folder);
    if (path) return path;
    id = folder.parent_id;
  }
  return undefined;
}
