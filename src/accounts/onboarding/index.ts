/** What others may use of the first steps. They are loaded for accounts that need them. */
import type { LoadAnswer } from "../../../shared/protocol/index.ts";
import { needsOnboarding } from "./presets.ts";
import type { OnboardingStepFlow } from "./step-flow.ts";

export {
  type FirstThemeOptions,
  type FirstThemeResult,
  onboardingHooks,
} from "./onboarding-hooks.ts";

/** How the manager page leads a new account through them. */
export const firstSteps = {
  isNeeded: needsOnboarding,
  async begin(answer: LoadAnswer): Promise<OnboardingStepFlow> {
    const { OnboardingStepFlow } = await import("./step-flow.ts");
    return new OnboardingStepFlow(answer);
  },
};
