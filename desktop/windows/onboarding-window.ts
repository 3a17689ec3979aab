/** The window of the onboarding */
import { join } from "node:path";
import { BrowserWindow } from "electron";
import { getAppIconFileName, getDesktopAssetPath, IS_MAC } from "../core/index.ts";
import { DESKTOP_FOLDER } from "../folders.ts";
import { attachDesktopNavigationGuard, watchPageFailures } from "../pages/index.ts";
import { isOnboardingNeeded } from "../settings/index.ts";
import { isWindowAvailable, state } from "../state.ts";
import { announceWindow, floatWindow, framelessWindow, pagePreferences } from "./app-window.ts";
import { quit } from "./quit.ts";

/** Keeps the onboarding window, if there is one, above all others. */
function keepOnboardingWindowOnTop(): void {
  if (isWindowAvailable(state.onboardingWindow)) floatWindow(state.onboardingWindow);
}

/** Creates the onboarding window, or brings it to the front. */
export function createOnboardingWindow(options: { fromSettings?: boolean } = {}): void {
  state.onboardingOpenedFromSettings = options.fromSettings === true;
  if (isWindowAvailable(state.onboardingWindow)) {
    keepOnboardingWindowOnTop();
    state.onboardingWindow.show();
    state.onboardingWindow.focus();
    return;
  }
  const window = new BrowserWindow({
    ...framelessWindow(),
    width: 760,
    height: 640,
    minWidth: 680,
    minHeight: 560,
    resizable: false,
    center: true,
    hasShadow: true,
    show: false,
    icon: getDesktopAssetPath(getAppIconFileName()),
    webPreferences: pagePreferences(),
  });
  state.onboardingWindow = window;
  announceWindow(window);
  keepOnboardingWindowOnTop();
  if (IS_MAC) window.setWindowButtonVisibility(false);
  window.on("closed", () => {
    // Closing the window on the first run quits the application. Otherwise macOS would keep a process without a window.
    const abandoned = !state.onboardingOpenedFromSettings && isOnboardingNeeded() && !state.isQuitting;
    state.onboardingWindow = undefined;
    state.onboardingOpenedFromSettings = false;
    if (abandoned) quit();
  });
  attachDesktopNavigationGuard(window);
  watchPageFailures(window);
  window.once("ready-to-show", () => {
    keepOnboardingWindowOnTop();
    window.show();
    window.focus();
  });
  window.loadFile(join(DESKTOP_FOLDER, "onboarding.html")).catch(() => {
    // `watchPageFailures` reports this.
  });
}
