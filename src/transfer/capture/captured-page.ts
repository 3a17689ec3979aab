/** A web page as captured by the browser extension, and whether it can become a bookmark */
import type { IconSearchPassoff } from "./page-icon-finder.ts";

export interface CapturedPageData {
  title?: string;
  url: string;
  metaDescription?: string;
  /** Replaces a missing description. */
  largestText?: string;
  /** Separated by commas */
  metaKeywords?: string;
  /** The words of the page */
  text?: string[];
  /** The icon as a data URL, if the extension has found it */
  faviconBase64?: string;
  /** The state of the extension's search for the icon */
  passoff?: IconSearchPassoff;
}

/** Pages of the browser, and addresses that only exist in one tab */
const NO_BOOKMARK = /^(?:chrome|about|file|javascript|data|blob|chrome-extension|moz-extension):/i;

export function canBeBookmarked(address: string | undefined): address is string {
  return Boolean(address) && !NO_BOOKMARK.test(address!);
}
