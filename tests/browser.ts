/** How tests start the browser in which they open pages. */
import type { LaunchOptions } from "playwright";
import { findChromium } from "../scripts/chromium.ts";

/**
 * Chromium takes the last list alone, so Playwright's own stands in it too. The others would start two more processes for
 * the address bar of each window, and one for every frame that could come.
 */
const UNUSED_FEATURES = [
  ...["AimEnabled", "AvoidCorsURLLoaderRestartOnRedirect", "AvoidUnnecessaryBeforeUnloadCheckSync"],
  ...["DestroyProfileOnBrowserClose", "HttpsFirstBalancedModeAutoEnable", "HttpsUpgrades", "LensOverlay"],
  ...["MediaRouter", "NetworkTimeServiceQuerying", "OptimizationHints", "PaintHolding", "PreconnectToSearch"],
  ...["SuppressFullscreenFromUnfocusedView", "TcpPortRandomizationWin", "ThirdPartyStoragePartitioning"],
  ...["WebUIOmniboxPopup", "WebUIOmniboxAimPopup", "PreloadTopChromeWebUI", "SpareRendererForSitePerProcess"],
];

export function browserOptions(): LaunchOptions {
  return { executablePath: findChromium(), args: [`--disable-features=${UNUSED_FEATURES}`] };
}
