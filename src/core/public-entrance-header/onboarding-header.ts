/** Adds the public header to the panels of the onboarding. */
import { insertStyles } from "../routing/index.ts";
import styles from "./onboarding-header.css?inline";
import { definePublicEntranceHeader } from "./public-entrance-header.ts";

const STYLES_ID = "onboardingEntranceStyles";

/** Adds the styles once. They stay in the page when the screen changes. */
function keepStyles(): void {
  if (document.getElementById(STYLES_ID)) return;
  const element = insertStyles(styles);
  element.id = STYLES_ID;
  element.setAttribute("imported-css", "");
}

/** Adds the header at the top of a panel. With `preview`, its home link leaves the page. */
export function prependOnboardingHeader(container: HTMLElement, { preview = false } = {}): void {
  keepStyles();
  definePublicEntranceHeader();
  container.classList.add("onboarding-entrance");
  const header = document.createElement("dovenix-public-entrance-header");
  for (const name of ["account-link", "reload-on-change"]) header.setAttribute(name, "");
  header.toggleAttribute("native-account-link", preview);
  container.prepend(header);
}
