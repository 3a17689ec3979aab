/**
 * The page of a public collection: its owner's look and branding, its head, and kiosk mode. It is loaded with the first
 * collection that somebody opens; the settings screen calls its operations on `BookmarksState` after a change.
 */
import "./public.css";
import { readBrightness, readMotionPreference } from "../../core/preferences/display-preferences.ts";
import { isOn, neighbours as listNeighbours } from "../../lists/index.ts";
import { showPageTitle } from "../../lists/look/index.ts";
import { AppState } from "../../server/state/app-state.ts";
import type { BookmarksState } from "../../server/state/bookmarks-state.ts";
import { applyPublicBranding } from "./branding.ts";
import { makeCollectionHeader } from "./collection-header.ts";
import { activateKiosk, applyKioskSettings, bindKiosk } from "./kiosk.ts";
import { applyPublicDisplaySettings, releasePublicDisplay } from "./public-display.ts";
import { showVisitorButton } from "./visitor-button.ts";

export { requestAccess } from "./access-request.ts";

const state = AppState.bookmarks as BookmarksState;

Object.assign(state, {
  activateKiosk,
  applyKioskSettings,
  applyPublicBranding,
  applyPublicDisplaySettings,
});

/** Dresses the page for the collection that has loaded, until it is left. Its lists come next. */
export function showCollection(visit: AbortSignal): void {
  for (const group of ["display", "branding", "kiosk"] as const) state.settings[group] ??= {};
  state.viewer_motion_preference = readMotionPreference();
  state.viewer_brightness_preference = readBrightness();
  listNeighbours.makeAccountBox = makeCollectionHeader;
  showPageTitle(state.name);
  showVisitorButton();
  applyPublicDisplaySettings();
  applyPublicBranding();
  applyKioskSettings();
  bindKiosk(visit);
  if (isOn(state.settings.kiosk["autoActivate"])) activateKiosk();
  visit.addEventListener("abort", releasePublicDisplay);
}
