/** Puts the public header on top of the panels that take people into the application for the first time. */
import "./index.ts";
import { insertStyles } from "../../pages/page-files.ts";
import styles from "./onboarding-header.css?inline";

// Every change of screen leaves them in the page.
const element = insertStyles(styles);
element.id = "onboardingEntranceStyles";
element.setAttribute("imported-css", "");

/** Puts the header first in a panel. With `preview`, its way home leaves the page. */
export function prependOnboardingHeader(container: HTMLElement, { preview = false } = {}): void {
  container.classList.add("onboarding-entrance");
  const header = document.createElement("dovenix-public-entrance-header");
  for (const name of ["account-link", "reload-on-change"]) header.setAttribute(name, "");
  header.toggleAttribute("native-account-link", preview);
  container.prepend(header);
}
