/** A page as the browser's extension has read it from its tab, and whether it can become a bookmark. */
import type { IconSearchPassoff } from "./page-icon-finder.ts";

export interface CapturedPageData {
  title?: string;
  url: string;
  metaDescription?: string;
  /** Says what the page is about where it has no description. */
  largestText?: string;
  /** With "," between them. */
  metaKeywords?: string;
  /** Words of the page. */
  text?: string[];
  /** The icon as a data address, if the extension has found it. */
  faviconBase64?: string;
  /** How far the extension has got in its search for the icon. */
  passoff?: IconSearchPassoff;
}

/** Pages of the browser, and what belongs to one tab alone. */
const NO_BOOKMARK = /^(?:chrome|about|file|javascript|data|blob|chrome-extension|moz-extension):/i;

export function canBeBookmarked(address: string | undefined): address is string {
  return Boolean(address) && !NO_BOOKMARK.test(address!);
}
