/** Entry of the onboarding page, built as one classic script: a page that is opened as a file can't load modules. */
import "./onboarding.css";
import { OnboardingPage } from "./onboarding-page.ts";

void new OnboardingPage().init();
