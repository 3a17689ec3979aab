/** Whether an account needs the onboarding, and what its presets choose */
import type { LoadAnswer } from "../../../shared/protocol/index.ts";
import { isOn, type PrivacySelections } from "../../server/state/index.ts";

export type OnboardingPreset = "standard" | "privacy";

/** Some servers send numbers as text. */
const NO: ReadonlySet<unknown> = new Set([0, "0", false, ""]);

/** Whether a loaded account still needs the onboarding */
export function needsOnboarding({
  onboarding_done,
  settings,
}: Pick<LoadAnswer, "onboarding_done" | "settings">): boolean {
  return NO.has(onboarding_done) && !isOn(settings.config["onboarded"]);
}

/** Whether a first theme was chosen */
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

/** The settings that a preset chooses, in the order in which they are saved */
export function onboardingPresetSettings(name: OnboardingPreset): PrivacySelections {
  if (!Object.hasOwn(PRESETS, name)) throw new Error("Unknown onboarding preset.");
  return { ...PRESETS[name] };
}
