/** The onboarding of new accounts, and new features */
export { newFeaturesFor, readNewFeatures } from "./new-features.ts";
export { onboardingProcedures } from "./onboarding.ts";
