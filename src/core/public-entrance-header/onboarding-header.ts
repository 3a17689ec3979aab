/** Puts the public header on top of the panels that take people into the application for the first time. */
import { insertStyles } from "../routing/index.ts";
import styles from "./onboarding-header.css?inline";
import { definePublicEntranceHeader } from "./public-entrance-header.ts";

const STYLES_ID = "onboardingEntranceStyles";

/** Every change of screen leaves the styles in the page. */
function keepStyles(): void {
  if (document.getElementById(STYLES_ID)) return;
  const element = insertStyles(styles);
  element.id = STYLES_ID;
  element.setAttribute("imported-css", "");
}

/** Puts the header first in a panel. With `preview`, its way home leaves the page. */
export function prependOnboardingHeader(container: HTMLElement, { preview = false } = {}): void {
  keepStyles();
  definePublicEntranceHeader();
  container.classList.add("onboarding-entrance");
  const header = document.createElement("dovenix-public-entrance-header");
  for (const name of ["account-link", "reload-on-change"]) header.setAttribute(name, "");
  header.toggleAttribute("native-account-link", preview);
  container.prepend(header);
}
