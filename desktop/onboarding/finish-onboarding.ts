/** How the first choices end, when their page asks for it: with an open application, or with none. */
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
  // The launch window first: closing the only window would end the application.
  const onboarding = state.onboardingWindow;
  showLaunchWindow();
  if (isWindowAvailable(onboarding)) onboarding.close();
  return { settings, hotkeyStatus };
}

/** Closes onboarding on its page's request; a first run that is given up ends the application. */
export function closeOnboarding(): void {
  if (!state.onboardingOpenedFromSettings && isOnboardingNeeded()) {
    quit();
    return;
  }
  const onboarding = state.onboardingWindow;
  showMainWindow();
  if (isWindowAvailable(onboarding)) onboarding.close();
}
