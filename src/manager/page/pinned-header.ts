/**
 * Whether the page's header stays in view: a choice that this device keeps, one for all accounts and one for each public
 * collection. Unpinned, the header comes when the pointer is near.
 */
import { lang } from "../../core/translations.ts";
import { AppState } from "../../server/app-state.ts";

const KEY = "dovenix_header_pinned";
const COLLECTION = /^\/w\/[^/?#]/i;

/** Where the choice for the shown page is kept. */
export function headerPinStorageKey(path = location.pathname, layout = AppState.bookmarks.layout): string {
  if (layout !== "public" && !COLLECTION.test(path)) return KEY;
  return `${KEY}:${path.replace(/\/+$/, "").toLowerCase() || "/"}`;
}

export function isHeaderPinned(): boolean {
  try {
    return (localStorage.getItem(headerPinStorageKey()) ?? "1") === "1";
  } catch (error) {
    console.warn("The choice of a pinned header could not be read.", error);
    return true;
  }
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
  try {
    localStorage.setItem(headerPinStorageKey(), pinned ? "1" : "0");
  } catch (error) {
    console.warn("The choice of a pinned header could not be kept.", error);
  }
  applyHeaderPinned(pinned);
}
