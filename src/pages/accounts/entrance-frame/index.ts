/** What all pages of the sign-in have around their sheet: the desk behind it, and the links at the foot of the page. */

import { MAKER_ADDRESS } from "../../../../shared/protocol/index.ts";
import entranceDesk from "../../../assets/entrance-desk.svg?raw";
import { readAccountBrightness, readBrightness, showBrightness } from "../../../core/preferences/index.ts";
import { definePublicEntranceHeader } from "../../../core/public-entrance-header/index.ts";
import { translateHtml } from "../../../core/texts/index.ts";

import { forgetViewTexts, translateViewTexts } from "./view-text.ts";

export { isFramed } from "./is-framed.ts";
export { setViewText } from "./view-text.ts";

const FOOTER = `<footer class="entranceFooter">
  <a href="/">[[Home =d6a10b]]</a>
  <a href="${MAKER_ADDRESS}/policy/privacy" target="_blank" rel="noopener">[[Privacy =hvpfn7]]</a>
  <a href="${MAKER_ADDRESS}/imprint" target="_blank" rel="noopener">[[Imprint =n9dsz6]]</a>
</footer>`;

/** Shows the screen, which is hidden until it is certain that nobody moves on at once. */
export function showEntrance(): void {
  definePublicEntranceHeader();
  const entrance = document.querySelector<HTMLElement>(".entrance")!;
  entrance.insertAdjacentHTML("afterbegin", entranceDesk);
  entrance.insertAdjacentHTML("beforeend", translateHtml(FOOTER));
  entrance.hidden = false;
  document.querySelector("dovenix-public-entrance-header")?.addEventListener("change", translateViewTexts);
  // As the device prefers it, or as the last account was: nobody knows yet whose will open.
  showBrightness(readBrightness() ?? readAccountBrightness());
  const leave = () => {
    forgetViewTexts();
    showBrightness(null);
  };
  document.body.addEventListener("unload", leave, { once: true });
}
