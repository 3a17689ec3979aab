/** The first choices. `page/` is their window's page; the window itself is one of `windows/`. */
export { closeOnboarding, completeOnboarding } from "./finish-onboarding.ts";
