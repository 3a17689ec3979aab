/** The onboarding, which is loaded only for accounts that need it */
import type { LoadAnswer } from "../../../shared/protocol/index.ts";
import { needsOnboarding } from "./presets.ts";
import type { OnboardingStepFlow } from "./step-flow.ts";

export { onboardingHooks } from "./onboarding-hooks.ts";

/** How the manager page guides a new account through the onboarding */
export const firstSteps = {
  isNeeded: needsOnboarding,
  async begin(answer: LoadAnswer): Promise<OnboardingStepFlow> {
    const { OnboardingStepFlow } = await import("./step-flow.ts");
    return new OnboardingStepFlow(answer);
  },
};
