/** Ends the onboarding when its page requests it, by opening the application or quitting. */
import type { SettingsAnswer, SettingsInput } from "../../shared/desktop/index.ts";
import { registerHotkey } from "../hotkey/index.ts";
import { showLaunchWindow } from "../links/index.ts";
import { showMainWindow } from "../overlay/index.ts";
import { isOnboardingNeeded, loadSettings, saveSettings } from "../settings/index.ts";
import { isWindowAvailable, state } from "../state.ts";
import { quit } from "../windows/index.ts";

/** Stores the user's choices and opens the application. */
export function completeOnboarding(choices: SettingsInput): SettingsAnswer {
  const settings = saveSettings({
    ...loadSettings(),
    ...choices,
    onboardingComplete: true,
    autoUpdatePrompted: true,
  });
  const hotkeyStatus = registerHotkey(settings.hotkey);
  // Open this first: closing the only window would quit the application.
  const onboarding = state.onboardingWindow;
  showLaunchWindow();
  if (isWindowAvailable(onboarding)) onboarding.close();
  return { settings, hotkeyStatus };
}

/** Closes the onboarding when its page requests it. If this is the first run, the application quits. */
export function closeOnboarding(): void {
  if (!state.onboardingOpenedFromSettings && isOnboardingNeeded()) {
    quit();
    return;
  }
  const onboarding = state.onboardingWindow;
  showMainWindow();
  if (isWindowAvailable(onboarding)) onboarding.close();
}
