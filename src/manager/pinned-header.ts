/**
 * Whether the page's header stays visible. The choice is stored on this device, once for all accounts and separately
 * for each public collection. If the header isn't pinned, it is shown when the pointer is near.
 */
import { readDeviceChoice, storageKeyPath, storeDeviceChoice } from "../core/preferences/index.ts";
import { lang } from "../core/texts/index.ts";
import { AppState } from "../server/state/index.ts";

const KEY = "dovenix_header_pinned";
const COLLECTION = /^\/w\/[^/?#]/i;

/** Returns the storage key for the current page. */
export function headerPinStorageKey(path = location.pathname, layout = AppState.bookmarks.layout): string {
  if (layout !== "public" && !COLLECTION.test(path)) return KEY;
  return `${KEY}:${storageKeyPath(path) || "/"}`;
}

export function isHeaderPinned(): boolean {
  return (readDeviceChoice(headerPinStorageKey()) ?? "1") === "1";
}

/** Pins or unpins the header, and updates the labels of its buttons. */
export function applyHeaderPinned(pinned: boolean): void {
  document.body.classList.toggle("header-pinned", pinned);
  const label = lang(pinned ? "[[Unpin Header =oih618]]" : "[[Pin Header =6n194h]]");
  for (const button of document.querySelectorAll<HTMLElement>("#headerPinCall, #publicHeaderPinCall")) {
    button.classList.toggle("toggled", pinned);
    button.dataset["title"] = label;
    button.ariaLabel = label;
  }
}

/** Handles clicks on a pin button. */
export function toggleHeaderPinned(): void {
  const pinned = !isHeaderPinned();
  storeDeviceChoice(headerPinStorageKey(), pinned ? "1" : "0");
  applyHeaderPinned(pinned);
}
