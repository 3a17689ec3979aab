/** What others may use of `local-server/onboarding/`. */
export { newFeaturesFor, readNewFeatures } from "./new-features.ts";
export { onboardingProcedures } from "./onboarding.ts";
