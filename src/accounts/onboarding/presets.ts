/** Whether an account has its first steps before it, and what their presets choose. */
import type { LoadAnswer } from "../../../shared/protocol/index.ts";
import { isOn, type PrivacySelections } from "../../server/state/index.ts";

export type OnboardingPreset = "standard" | "privacy";

/** The servers of some accounts say a number as text. */
const NO: ReadonlySet<unknown> = new Set([0, "0", false, ""]);

/** Whether an account that has loaded is still new. */
export function needsOnboarding({
  onboarding_done,
  settings,
}: Pick<LoadAnswer, "onboarding_done" | "settings">): boolean {
  return NO.has(onboarding_done) && !isOn(settings.config["onboarded"]);
}

/** Whether a first theme was chosen. */
export function isEncryptionStateSet({ settings }: Pick<LoadAnswer, "settings">): boolean {
  const { firstRunApplied, firstRunCompleted } = settings.themes;
  return isOn(firstRunCompleted) || isOn(firstRunApplied);
}

const PRESETS: Record<OnboardingPreset, PrivacySelections> = {
  standard: {
    proxy: 1,
    mediaEmbed: 1,
    javascriptBookmarksEnabled: 0,
    javascriptPublicCollectionBookmarksEnabled: 0,
    reminders: 1,
  },
  privacy: {
    proxy: 0,
    mediaEmbed: 0,
    javascriptBookmarksEnabled: 0,
    javascriptPublicCollectionBookmarksEnabled: 0,
    reminders: 1,
  },
};

/** What a preset chooses, in the order in which it is saved. */
export function onboardingPresetSettings(name: OnboardingPreset): PrivacySelections {
  if (!Object.hasOwn(PRESETS, name)) throw new Error("Unknown onboarding preset.");
  return { ...PRESETS[name] };
}
