/** The onboarding. `page/` is the page of its window; the window itself is created in `windows/`. */
export { closeOnboarding, completeOnboarding } from "./finish-onboarding.ts";
