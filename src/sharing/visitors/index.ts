/**
 * The page of a public collection: the look and branding that its owner has chosen, its header, and kiosk mode. It is
 * loaded with the first public collection. After a change, the settings screen calls its operations on
 * `BookmarksState`.
 */
import "./public.css";
import { readBrightness, readMotionPreference } from "../../core/preferences/index.ts";
import { isOn, listHooks, showPageTitle } from "../../lists/index.ts";
import { AppState, type BookmarksState } from "../../server/state/index.ts";
import { applyPublicBranding } from "./branding.ts";
import { makeCollectionHeader } from "./collection-header.ts";
import { followCollectionSettings } from "./follow-settings.ts";
import { activateKiosk, applyKioskSettings, bindKiosk } from "./kiosk.ts";
import { applyPublicDisplaySettings, releasePublicDisplay } from "./public-display.ts";
import { showVisitorButton } from "./visitor-button.ts";

export { requestAccess } from "./access-request.ts";
export {
  type BrandingLink,
  brandingQrOptions,
  CORNERS,
  cornerOr,
  readLinks,
  writeLinks,
} from "./branding-rules.ts";
export { setLockdown } from "./kiosk.ts";
export { UNLOCK_SHORTCUT, unlockShortcutOf } from "./kiosk-keys.ts";
export { hexColorOr, readIntSetting } from "./setting-values.ts";

const state = AppState.bookmarks as BookmarksState;

/** Applies the settings of the loaded collection to the page until it is left. Call this before the lists are shown. */
export function showCollection(visit: AbortSignal): void {
  Object.assign(state, { activateKiosk, applyKioskSettings, applyPublicBranding, applyPublicDisplaySettings });
  for (const group of ["display", "branding", "kiosk"] as const) state.settings[group] ??= {};
  state.viewer_motion_preference = readMotionPreference();
  state.viewer_brightness_preference = readBrightness();
  listHooks.makeHead = makeCollectionHeader;
  showPageTitle(state.name);
  showVisitorButton();
  state.kiosk_locked = isOn(state.settings.kiosk["autoActivate"]) || undefined;
  applyPublicDisplaySettings();
  applyPublicBranding();
  applyKioskSettings();
  bindKiosk(visit);
  if (state.kiosk_locked) activateKiosk();
  followCollectionSettings(visit);
  visit.addEventListener("abort", () => {
    state.kiosk_locked = undefined;
    releasePublicDisplay();
  });
}
