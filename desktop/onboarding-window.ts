/** The window that leads a new user through the first choices, and what its page asks for. */
import { join } from "node:path";
import { BrowserWindow } from "electron";
import type { SettingsAnswer } from "../shared/desktop/index.ts";
import { getAppIconFileName, getDesktopAssetPath } from "./assets.ts";
import { DESKTOP_FOLDER } from "./folders.ts";
import { registerHotkey } from "./hotkey.ts";
import { showLaunchWindow } from "./launch-window.ts";
import { attachDesktopNavigationGuard } from "./navigation.ts";
import { showMainWindow } from "./overlay.ts";
import { watchPageFailures } from "./page-failures.ts";
import { IS_MAC } from "./platform.ts";
import { quit } from "./quitting.ts";
import { loadSettings, saveSettings } from "./settings.ts";
import type { SettingsInput } from "./settings-rules.ts";
import { isWindowAvailable, state } from "./state.ts";
import { trackTrayWindow } from "./tray.ts";
import { floatWindow, framelessWindow, pagePreferences } from "./windows.ts";

/** Whether the onboarding window has to open in the place of a manager. */
export function isOnboardingNeeded(): boolean {
  return !loadSettings().onboardingComplete;
}

/** Puts the onboarding window, if there is one, above all others. */
function keepOnboardingWindowOnTop(): void {
  if (isWindowAvailable(state.onboardingWindow)) floatWindow(state.onboardingWindow);
}

/** Creates the onboarding window or brings it forward. */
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
  trackTrayWindow(window);
  keepOnboardingWindowOnTop();
  if (IS_MAC) window.setWindowButtonVisibility(false);
  window.on("closed", () => {
    // Given up on the first run: without this, macOS would keep a process that has no window and no way to get one.
    const abandoned = !state.onboardingOpenedFromSettings && !loadSettings().onboardingComplete && !state.isQuitting;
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
    // The page's watch reports it.
  });
}

/** Stores the user's choices and opens the application. */
export function completeOnboarding(choices: SettingsInput): SettingsAnswer {
  const settings = saveSettings({
    ...loadSettings(),
    ...choices,
    onboardingComplete: true,
    autoUpdatePrompted: true,
  });
  const hotkeyStatus = registerHotkey(settings.hotkey);
  // The launch window first: closing the only window would end the application.
  const onboarding = state.onboardingWindow;
  showLaunchWindow();
  if (isWindowAvailable(onboarding)) onboarding.close();
  return { settings, hotkeyStatus };
}

/** Closes onboarding on its page's request; a first run that is given up ends the application. */
export function closeOnboarding(): void {
  if (!state.onboardingOpenedFromSettings && !loadSettings().onboardingComplete) {
    quit();
    return;
  }
  const onboarding = state.onboardingWindow;
  showMainWindow();
  if (isWindowAvailable(onboarding)) onboarding.close();
}
