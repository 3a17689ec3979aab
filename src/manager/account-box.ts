/** The head of an account's first list, with its name and a menu for switching accounts and signing out */
import "./account-box.css";
import { askToLogOut } from "../accounts/logout/index.ts";
import { loadAvatarPreview } from "../core/images/index.ts";
import { forward } from "../core/routing/index.ts";
import { translateHtml } from "../core/texts/index.ts";
import { Menu } from "../core/ui/index.ts";
import { bindAvatarUpload, setPageFaviconFromOwner, showPageTitle } from "../lists/index.ts";
import { forgetLastAccount } from "../server/last-account/index.ts";
import { account, announceAccountChange, onAccountChange } from "../server/state/index.ts";
import { clearFolderRecommendationCache } from "../suggestions/account/index.ts";

/**
 * The [[...]] parts are replaced by translateHtml before this becomes HTML. The name's span stays
 * empty here because the name is account data: show() fills it in as text, so a "<" in it isn't
 * parsed as markup.
 */
const MARKUP = `
  <button type="button" class="avatar captureFocus basic-tooltip" data-title="[[Choose your picture =mgavat]]" aria-label="[[Choose your picture =mgavat]]">
    <svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="M19 21v-2a4 4 0 0 0-4-4H9a4 4 0 0 0-4 4v2" /><circle cx="12" cy="7" r="4" /></svg>
  </button>
  <div class="accountInfo">
    <span class="accountName" translate="no"></span>
    <button type="button" class="accountActionsToggle topButtons captureFocus" aria-label="[[Manage Account =5eavrh]]">
      <svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="m6 9 6 6 6-6" /></svg>
    </button>
    <div class="accountMenu floating menu" role="menu" aria-label="[[Manage Account =5eavrh]]">
      <button type="button" class="accountChange topButtons" role="menuitem" tabindex="-1">
        <svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="M16 21v-2a4 4 0 0 0-4-4H6a4 4 0 0 0-4 4v2M16 3.128a4 4 0 0 1 0 7.744M22 21v-2a4 4 0 0 0-3-3.87" /><circle cx="9" cy="7" r="4" /></svg>[[Switch Account =1884k2]]
      </button>
      <button type="button" class="accountLogout topButtons" role="menuitem" tabindex="-1">
        <svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="M9 21H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2h4M16 17l5-5-5-5M21 12H9" /></svg>[[Logout =06ciek]]
      </button>
    </div>
  </div>`;

/** Goes to the choice of accounts, which is also shown at the next start. */
export function switchAccount(): void {
  // The next account may belong to a different person.
  void clearFolderRecommendationCache();
  // The clearing above isn't awaited, so neither this nor the change of route waits for it.
  forgetLastAccount();
  forward("/accounts");
}

/** Creates the box of the open account. */
export function makeAccountBox(visit: AbortSignal): HTMLElement {
  // The box isn't in the page until the caller inserts it, so everything below is looked up in the
  // box and not in the document.
  const box = document.createElement("div");
  box.id = "accountBox";
  // This has to come before the lookups, which find nothing in an empty box. Their "!" relies on
  // the class names in MARKUP, so rename them in both places.
  box.innerHTML = translateHtml(MARKUP);
  box.querySelector(".accountChange")!.addEventListener("click", switchAccount);
  box.querySelector(".accountLogout")!.addEventListener("click", askToLogOut);
  const avatar = box.querySelector<HTMLElement>(".avatar")!;
  // The new icon is stored in the shared account before the change is announced, because follow()
  // takes no data from the announcement and reads the account again.
  bindAvatarUpload(avatar, "account_icon", (icon) => {
    account.icon = icon;
    void announceAccountChange("account", { key: "icon", value: icon }, true);
  });

  // Clicking the name opens the menu, like the button next to it.
  const name = box.querySelector<HTMLElement>(".accountName")!;
  const show = () => {
    name.textContent = account.name;
    void loadAvatarPreview(avatar, account.icon);
  };
  // Fills the box once without waiting for a change. The page's title and favicon are left alone
  // here; only follow() updates them.
  show();
  const follow = () => {
    show();
    showPageTitle(account.name);
    setPageFaviconFromOwner(account);
  };
  // The subscription and the menu's bindings get the signal of the visit because they involve more
  // than this box. The click listeners above need no signal, as they belong to the box's own
  // buttons and go away with them.
  onAccountChange("account", follow, visit);
  const frame = box.querySelector<HTMLElement>(".accountMenu")!;
  new Menu(box.querySelector(".accountActionsToggle")!, { frame, anchor: avatar, openers: [name] }).bind(visit);
  return box;
}
