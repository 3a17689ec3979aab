/** The interface between the readers of bookmark files and the import */
import { parseTypedUrl } from "../../shared/bookmarks/index.ts";
import type { ImportedBookmarkItem } from "../../shared/protocol/index.ts";

/** Why a bookmark of a file isn't imported */
export type LeftOutReason = "no-address" | "unreadable-address" | "long-address";

export interface LeftOut {
  /** The name shown to the user */
  name: string;
  reason: LeftOutReason;
}

/** The content of a file in order: each folder is followed by its contents. */
export interface ReadBookmarks {
  items: ImportedBookmarkItem[];
  leftOut: LeftOut[];
}

const SCHEME = /^[a-z][a-z\d+.-]*:/i;
/** Looks like a scheme but isn't: "example.org:8080/page". */
const HOST_AND_PORT = /^(?:localhost|[a-z\d-]+(?:\.[a-z\d-]+)+):\d+(?:[/?#]|$)/i;

/** Whether an address has a scheme */
export function hasScheme(address: string): boolean {
  return SCHEME.test(address) && !HOST_AND_PORT.test(address);
}

/** Completes an address. Without a scheme, it gets the same one as a typed address. */
export function completeAddress(address: string): string {
  if (hasScheme(address) || address.startsWith("//")) return address;
  const { isUrl, value } = parseTypedUrl(address);
  return isUrl ? value : `https://${address}`;
}
