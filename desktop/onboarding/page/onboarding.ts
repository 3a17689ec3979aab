/** The entry of the onboarding page, built as a classic script, because pages opened from a file can't load modules. */
import "./onboarding.css";
import { OnboardingPage } from "./onboarding-page.ts";

void new OnboardingPage().init();
