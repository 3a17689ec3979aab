/**
 * The page of a public collection: its owner's look and branding, its head, and kiosk mode. It is loaded with the first
 * collection that somebody opens; the settings screen calls its operations on `BookmarksState` after a change.
 */
import "./public.css";
import { readBrightness, readMotionPreference } from "../../core/preferences/index.ts";
import { isOn, listHooks, showPageTitle } from "../../lists/index.ts";
import { AppState, type BookmarksState } from "../../server/state/index.ts";
import { applyPublicBranding } from "./branding.ts";
import { makeCollectionHeader } from "./collection-header.ts";
import { activateKiosk, applyKioskSettings, bindKiosk } from "./kiosk.ts";
import { applyPublicDisplaySettings, releasePublicDisplay } from "./public-display.ts";
import { showVisitorButton } from "./visitor-button.ts";

export { requestAccess } from "./access-request.ts";

const state = AppState.bookmarks as BookmarksState;

/** Dresses the page for the collection that has loaded, until it is left. Its lists come next. */
export function showCollection(visit: AbortSignal): void {
  Object.assign(state, { activateKiosk, applyKioskSettings, applyPublicBranding, applyPublicDisplaySettings });
  for (const group of ["display", "branding", "kiosk"] as const) state.settings[group] ??= {};
  state.viewer_motion_preference = readMotionPreference();
  state.viewer_brightness_preference = readBrightness();
  listHooks.makeHead = makeCollectionHeader;
  showPageTitle(state.name);
  showVisitorButton();
  applyPublicDisplaySettings();
  applyPublicBranding();
  applyKioskSettings();
  bindKiosk(visit);
  if (isOn(state.settings.kiosk["autoActivate"])) activateKiosk();
  visit.addEventListener("abort", releasePublicDisplay);
}
