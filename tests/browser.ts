/** Options with which tests start the browser for their pages. */
import type { LaunchOptions } from "playwright";
import { findChromium } from "../scripts/chromium.ts";

/**
 * Chromium only uses the last list, so this one also contains Playwright's own. The other features would start two more
 * processes for the address bar of each window, and one for every expected frame.
 */
const UNUSED_FEATURES = [
  ...["AimEnabled", "AvoidCorsURLLoaderRestartOnRedirect", "AvoidUnnecessaryBeforeUnloadCheckSync"],
  ...["DestroyProfileOnBrowserClose", "HttpsFirstBalancedModeAutoEnable", "HttpsUpgrades", "LensOverlay"],
  ...["MediaRouter", "NetworkTimeServiceQuerying", "OptimizationHints", "PaintHolding", "PreconnectToSearch"],
  ...["SuppressFullscreenFromUnfocusedView", "TcpPortRandomizationWin", "ThirdPartyStoragePartitioning"],
  ...["WebUIOmniboxPopup", "WebUIOmniboxAimPopup", "PreloadTopChromeWebUI", "SpareRendererForSitePerProcess"],
];

export function browserOptions(): LaunchOptions {
  return {
    executablePath: findChromium(),
    // Tests look for English texts, whatever the language of the system. Linux reads it from the environment.
    args: [`--disable-features=${UNUSED_FEATURES}`, "--lang=en-US"],
    env: { ...process.env, LANGUAGE: "en_US", LC_ALL: "en_US.UTF-8" },
  };
}
