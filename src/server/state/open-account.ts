/** The open account or public collection as the folder lists see it, and what its visitor may do there. */
import { isYes } from "../../../shared/protocol/index.ts";
import { AppState } from "./app-state.ts";
import type { BookmarksState } from "./bookmarks-state.ts";

/** Complete from the start: `installBookmarks` has filled in its defaults. */
export const account = AppState.bookmarks as BookmarksState;

/** Whether a setting is on, however it was stored. */
export function isOn(value: unknown): boolean {
  return Number(value) === 1 || isYes(value);
}

export function isPublicPage(): boolean {
  return account.layout === "public";
}

/** A public collection runs as a kiosk, or its owner wants no editing on the page: then nobody changes anything. */
function isLocked(): boolean {
  const { kiosk } = account.settings;
  const isKiosk = document.body.classList.contains("kiosk-activated") || isOn(kiosk?.["enabled"]);
  return isKiosk || isOn(kiosk?.["disableEditing"]);
}

/** Whether the page's items may be changed, moved and deleted. */
export function canEditItems(): boolean {
  return !isLocked() && (!isPublicPage() || isYes(account.web_feed_can_write));
}
