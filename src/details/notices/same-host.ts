/** Finds the other links of a site that use plain http. */
import { isPublicItem, LINK, type StackMap, type StackRecord, webAddress } from "../../../shared/bookmarks/index.ts";
import { isAppFolderLink } from "../../server/state/index.ts";

/** Links to folders and items are opened within the application, regardless of the protocol. */
export function isPlainHttp(address: string): boolean {
  return /^http:\/\//i.test(address) && !isAppFolderLink(address);
}

/** The host of an address for comparisons, or "" */
export function urlProtocolDomain(url: string): string {
  return (webAddress(url)?.hostname ?? "").toLowerCase().replace(/^www\./, "");
}

/**
 * The account's other links to the same host that don't use HTTPS, sorted by the ids of their folders, then by their
 * own. Excludes collections of other users.
 */
export function collectSameHostHttpBookmarks(tree: StackMap, { stack_id, value }: StackRecord): StackRecord[] {
  const host = urlProtocolDomain(value);
  if (!host) return [];
  return Object.values(tree)
    .flatMap((children) => Object.values(children).map((entry) => entry[0]))
    .filter((record) => record.is_url === LINK && isPlainHttp(record.value) && record.stack_id !== stack_id)
    .filter((record) => !isPublicItem(record) && urlProtocolDomain(record.value) === host);
}
