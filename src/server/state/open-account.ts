/** The open account or public collection, and what its visitor may do */
import { isYes } from "../../../shared/protocol/index.ts";
import { AppState } from "./app-state.ts";
import type { BookmarksState } from "./bookmarks-state.ts";

/** Has all members because `installBookmarks` has set the defaults */
export const account = AppState.bookmarks as BookmarksState;

/** Whether a setting is on, in any of the forms in which it is stored */
export function isOn(value: unknown): boolean {
  return Number(value) === 1 || isYes(value);
}

export function isPublicPage(): boolean {
  return account.layout === "public";
}

/** Sent with every request about themes: whether the page supports them */
export function themeSystemEnabled(): 0 | 1 {
  return isOn(account.featureFlags?.["themeSystem"]) ? 1 : 0;
}

/** Whether the user may change the look for everybody: the owner of an account, and administrators of a collection */
export function mayChangeLook(): boolean {
  return !isPublicPage() || isYes(account.web_feed_admin);
}

/** Whether a public collection runs as a kiosk, on a screen that anyone can use */
export function isKioskMode(): boolean {
  const { kiosk_locked, settings } = account;
  return document.body.classList.contains("kiosk-activated") || (kiosk_locked ?? isOn(settings.kiosk?.["enabled"]));
}

/** Whether nobody may edit the page, because it is a kiosk or its owner has turned editing off */
export function isEditingLocked(): boolean {
  return isKioskMode() || isOn(account.settings.kiosk?.["disableEditing"]);
}

/** Whether the items of this page may be changed, moved and deleted */
export function canEditItems(): boolean {
  return !isEditingLocked() && (!isPublicPage() || isYes(account.web_feed_can_write));
}
