/** The head of an account's first list: whose lists these are, and the way to other accounts. */
import { forward } from "../../core/router.ts";
import { translateHtml } from "../../core/translations.ts";
import { forgetLastAccount } from "../../pages/accounts/last-account/index.ts";
import { AppState } from "../../server/app-state.ts";

const MARKUP = `
  <span class="avatar">
    <svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="M19 21v-2a4 4 0 0 0-4-4H9a4 4 0 0 0-4 4v2" /><circle cx="12" cy="7" r="4" /></svg>
  </span>
  <div class="accountInfo">
    <span class="accountName" translate="no"></span>
    <button type="button" class="accountActionsToggle topButtons captureFocus" aria-expanded="false" aria-label="[[Manage Account =5eavrh]]">
      <svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="m6 9 6 6 6-6" /></svg>
    </button>
    <div class="accountMenu floating menu">
      <button type="button" class="accountChange topButtons captureFocus">
        <svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="M16 21v-2a4 4 0 0 0-4-4H6a4 4 0 0 0-4 4v2M16 3.128a4 4 0 0 1 0 7.744M22 21v-2a4 4 0 0 0-3-3.87" /><circle cx="9" cy="7" r="4" /></svg>[[Switch Account =1884k2]]
      </button>
    </div>
  </div>`;

/** Leaves for the choice of accounts. The next start asks, too. */
export function switchAccount(): void {
  forgetLastAccount();
  forward("/accounts");
}

/** Makes the box of the open account. */
export function makeAccountBox(visit: AbortSignal): HTMLElement {
  const box = document.createElement("div");
  box.id = "accountBox";
  box.innerHTML = translateHtml(MARKUP);
  box.querySelector(".accountName")!.textContent = AppState.bookmarks.name ?? "";
  box.querySelector(".accountChange")!.addEventListener("click", switchAccount);

  // Any click closes the menu, and so does Escape, which leads back to its toggle.
  const toggle = box.querySelector<HTMLElement>(".accountActionsToggle")!;
  const isOpen = () => toggle.ariaExpanded === "true";
  document.addEventListener(
    "click",
    ({ target }) => {
      toggle.ariaExpanded = String(toggle.contains(target as Node) && !isOpen());
    },
    { signal: visit },
  );
  box.addEventListener("keydown", (event) => {
    if (event.key !== "Escape" || !isOpen()) return;
    toggle.ariaExpanded = "false";
    toggle.focus();
  });
  return box;
}
