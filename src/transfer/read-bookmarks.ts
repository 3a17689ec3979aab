/** What the readers of bookmark files hand to the import. */

import { parseTypedUrl } from "../../shared/bookmarks/index.ts";
import type { ImportedBookmarkItem } from "../../shared/protocol/index.ts";

/** Why a bookmark of a file doesn't come in. */
export type LeftOutReason = "no-address" | "unreadable-address" | "long-address";

export interface LeftOut {
  /** What people know it by. */
  name: string;
  reason: LeftOutReason;
}

/** What a file holds, in its order: a folder is followed by its contents. */
export interface ReadBookmarks {
  items: ImportedBookmarkItem[];
  leftOut: LeftOut[];
}

const SCHEME = /^[a-z][a-z\d+.-]*:/i;
/** Looks like a scheme, and is none: "example.org:8080/page". */
const HOST_AND_PORT = /^(?:localhost|[a-z\d-]+(?:\.[a-z\d-]+)+):\d+(?:[/?#]|$)/i;

/** Whether an address names its scheme. */
export function hasScheme(address: string): boolean {
  return SCHEME.test(address) && !HOST_AND_PORT.test(address);
}

/** An address as links have it: without a scheme it gets the one that a typed address gets. */
export function completeAddress(address: string): string {
  if (hasScheme(address) || address.startsWith("//")) return address;
  const { isUrl, value } = parseTypedUrl(address);
  return isUrl ? value : `https://${address}`;
}
