/**
 * Whether the page's header stays in view: a choice that this device keeps, one for all accounts and one for each public
 * collection. Unpinned, the header comes when the pointer is near.
 */
import { keepDeviceChoice, pathInKeys, readDeviceChoice } from "../core/preferences/index.ts";
import { lang } from "../core/texts/index.ts";
import { AppState } from "../server/state/index.ts";

const KEY = "dovenix_header_pinned";
const COLLECTION = /^\/w\/[^/?#]/i;

/** Where the choice for the shown page is kept. */
export function headerPinStorageKey(path = location.pathname, layout = AppState.bookmarks.layout): string {
  if (layout !== "public" && !COLLECTION.test(path)) return KEY;
  return `${KEY}:${pathInKeys(path) || "/"}`;
}

export function isHeaderPinned(): boolean {
  return (readDeviceChoice(headerPinStorageKey()) ?? "1") === "1";
}

/** Shows the header as pinned or not, and on its buttons what a click does. */
export function applyHeaderPinned(pinned: boolean): void {
  document.body.classList.toggle("header-pinned", pinned);
  const label = lang(pinned ? "[[Unpin Header =oih618]]" : "[[Pin Header =6n194h]]");
  for (const button of document.querySelectorAll<HTMLElement>("#headerPinCall, #publicHeaderPinCall")) {
    button.classList.toggle("toggled", pinned);
    button.dataset["title"] = label;
    button.ariaLabel = label;
  }
}

/** The click on a pin button. */
export function toggleHeaderPinned(): void {
  const pinned = !isHeaderPinned();
  keepDeviceChoice(headerPinStorageKey(), pinned ? "1" : "0");
  applyHeaderPinned(pinned);
}
