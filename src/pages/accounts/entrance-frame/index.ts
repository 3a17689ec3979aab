/** What all sign-in pages share: the background and the links at the bottom */
import { WEBSITE_ADDRESS } from "../../../../shared/protocol/index.ts";
import entranceDesk from "../../../assets/entrance-desk.svg?raw";
import { showHardMessage } from "../../../core/notices/index.ts";
import { readAccountBrightness, readBrightness, showBrightness } from "../../../core/preferences/index.ts";
import { definePublicEntranceHeader } from "../../../core/public-entrance-header/index.ts";
import { isFramed, markPageReady } from "../../../core/routing/index.ts";
import { lang, translateHtml } from "../../../core/texts/index.ts";
import { forgetViewTexts, translateViewTexts } from "./view-text.ts";

export { addPasswordToggle, labelPasswordToggles } from "./password-toggle.ts";
export { carryEmail } from "./typed-email.ts";
export { setViewText } from "./view-text.ts";

const FOOTER = `<footer class="entranceFooter">
  <a href="/">[[Home =d6a10b]]</a>
  <a href="${WEBSITE_ADDRESS}/policy/privacy" target="_blank" rel="noopener">[[Privacy =hvpfn7]]</a>
  <a href="${WEBSITE_ADDRESS}/imprint" target="_blank" rel="noopener">[[Legal notice =n9dsz6]]</a>
</footer>`;

/** Shows the screen. It is hidden until it is certain that the page doesn't navigate on immediately. */
export function showEntrance(): void {
  definePublicEntranceHeader();
  const entrance = document.querySelector<HTMLElement>(".entrance")!;
  entrance.insertAdjacentHTML("afterbegin", entranceDesk);
  entrance.insertAdjacentHTML("beforeend", translateHtml(FOOTER));
  entrance.hidden = false;
  // If Enter is held down or a button is double-clicked, a wrong password or code must not be sent again.
  entrance.addEventListener("keydown", (event) => event.key === "Enter" && event.repeat && event.preventDefault());
  entrance.addEventListener("click", (event) => {
    if (event.detail > 1 && (event.target as Element).closest("[type=submit]")) event.preventDefault();
  });
  document.querySelector("dovenix-public-entrance-header")?.addEventListener("change", translateViewTexts);
  // As chosen on this device, or as in the last account, because the next one isn't known yet
  showBrightness(readBrightness() ?? readAccountBrightness());
  const leave = () => {
    forgetViewTexts();
    showBrightness(null);
  };
  document.body.addEventListener("unload", leave, { once: true });
}

/**
 * Starts a sign-in page other than the login: shows its content, and returns the signal that ends with the page. Inside
 * a frame of another site, it only shows a message and returns nothing, because that site could trick the user into
 * pressing buttons.
 */
export function beginEntrance(): AbortSignal | undefined {
  if (isFramed()) {
    document.querySelector(".entrance")?.remove();
    markPageReady();
    showHardMessage(lang("[[Open this sign-in URL directly in your browser to continue. =wba011]]"));
    return undefined;
  }
  const left = new AbortController();
  document.body.addEventListener("unload", () => left.abort(), { once: true });
  showEntrance();
  return left.signal;
}
