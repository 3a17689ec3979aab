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

/** What every request about themes says: whether the page has them. */
export function themeSystemEnabled(): 0 | 1 {
  return isOn(account.featureFlags?.["themeSystem"]) ? 1 : 0;
}

/** Whether whoever is here may choose how the page looks to everybody: an account's owner, and administrators of a collection. */
export function mayChangeLook(): boolean {
  return !isPublicPage() || isYes(account.web_feed_admin);
}

/** Whether a public collection runs on a screen that anybody may touch. */
export function isKioskMode(): boolean {
  const { kiosk_locked, settings } = account;
  return document.body.classList.contains("kiosk-activated") || (kiosk_locked ?? isOn(settings.kiosk?.["enabled"]));
}

/** Its owner may also want no editing on the page: then nobody changes anything. */
export function isEditingLocked(): boolean {
  return isKioskMode() || isOn(account.settings.kiosk?.["disableEditing"]);
}

/** Whether the page's items may be changed, moved and deleted. */
export function canEditItems(): boolean {
  return !isEditingLocked() && (!isPublicPage() || isYes(account.web_feed_can_write));
}
