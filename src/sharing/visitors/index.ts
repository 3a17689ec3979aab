/**
 * The page of a public collection: the look and branding that its owner has chosen, its header, and kiosk mode. It is
 * loaded with the first public collection. After a change, the settings screen calls its operations on
 * `BookmarksState`.
 */
import "./public.css";
import { readBrightness, readMotionPreference } from "../../core/preferences/index.ts";
import { listHooks, showPageTitle } from "../../lists/index.ts";
import { account, isOn } from "../../server/state/index.ts";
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

/** Applies the settings of the loaded collection to the page until it is left. Call this before the lists are shown. */
export function showCollection(visit: AbortSignal): void {
  Object.assign(account, { activateKiosk, applyKioskSettings, applyPublicBranding, applyPublicDisplaySettings });
  for (const group of ["display", "branding", "kiosk"] as const) account.settings[group] ??= {};
  account.viewer_motion_preference = readMotionPreference();
  account.viewer_brightness_preference = readBrightness();
  listHooks.makeHead = makeCollectionHeader;
  showPageTitle(account.name);
  showVisitorButton();
  account.kiosk_locked = isOn(account.settings.kiosk["autoActivate"]) || undefined;
  applyPublicDisplaySettings();
  applyPublicBranding();
  applyKioskSettings();
  bindKiosk(visit);
  if (account.kiosk_locked) activateKiosk();
  followCollectionSettings(visit);
  visit.addEventListener("abort", () => {
    account.kiosk_locked = undefined;
    releasePublicDisplay();
  });
}
