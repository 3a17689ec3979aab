/** The header of a public collection's first list: its logo, title and description. Administrators edit them here. */
import { isYes } from "../../../shared/protocol/index.ts";
import { loadAvatarPreview } from "../../core/images/index.ts";
import { q } from "../../core/q/index.ts";
import { lang, translateHtml } from "../../core/texts/index.ts";
import { bindAvatarUpload, setPageFaviconFromOwner, showPageTitle } from "../../lists/index.ts";
import { account } from "../../server/state/index.ts";
import { requestAccess } from "./access-request.ts";
import { applyKioskSettings, followEditingLock } from "./kiosk.ts";

const MARKUP = `
  <button type="button" class="avatar captureFocus basic-tooltip" data-title="[[Choose a logo =pblogo]]" aria-label="[[Choose a logo =pblogo]]">
    <svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="M4 11a9 9 0 0 1 9 9M4 4a16 16 0 0 1 16 16" /><circle cx="5" cy="19" r="1" /></svg>
  </button>
  <div class="accountInfo">
    <input type="text" class="accountUsername textInputBox captureFocus" placeholder="[[Title =bd02dd]]" aria-label="[[Title =bd02dd]]" autocomplete="off" maxlength="200">
    <textarea class="collectionDescription growingText textInputBox captureFocus" rows="1" placeholder="[[Description =pbdesc]]" aria-label="[[Description =pbdesc]]" maxlength="2000"></textarea>
  </div>`;

/** Creates the header of the loaded collection. */
export function makeCollectionHeader(): HTMLElement {
  const box = document.createElement("div");
  box.id = "accountBox";
  box.className = "collectionHeader";
  box.innerHTML = translateHtml(MARKUP);
  const logo = box.querySelector<HTMLButtonElement>(".avatar")!;
  const title = box.querySelector<HTMLInputElement>(".accountUsername")!;
  const description = box.querySelector<HTMLTextAreaElement>(".collectionDescription")!;
  title.value = account.name;
  description.value = account.web_feed_description ?? "";
  void loadAvatarPreview(logo, account.icon);

  if (isYes(account.web_feed_admin)) {
    bindAvatarUpload(logo, "web_feed_image", (icon) => {
      Object.assign(account, { icon, icon_custom: true });
      setPageFaviconFromOwner(account);
    });
    const { web_feed_id } = account;
    const save = (proc: string) => ({ post: account.url(), out: { proc, web_feed_id } });
    q(title).io({ ...save("web_feed_title"), required: true });
    // The name is also used in the browser's tab and in the greeting of a kiosk.
    title.addEventListener("change", () => {
      account.name = title.value;
      showPageTitle(account.name);
      applyKioskSettings();
    });
    q(description).io(save("web_feed_description"));
    followEditingLock(box);
    return box;
  }
  logo.disabled = true;
  for (const field of [title, description]) {
    field.readOnly = true;
    // A read-only field needn't be reachable with Tab.
    field.tabIndex = -1;
    field.classList.add("disabled");
  }
  description.hidden = !description.value;
  if (!isYes(account.web_feed_can_write) && isYes(account.request_write)) {
    box.querySelector(".accountInfo")!.append(makeRequestButton());
  }
  return box;
}

function makeRequestButton(): HTMLElement {
  const button = document.createElement("button");
  button.type = "button";
  button.className = "requestAccess captureFocus";
  button.textContent = lang("[[Ask to contribute =pbaskw]]");
  button.addEventListener("click", async () => {
    // Not disabled, because a disabled button loses the focus.
    if (button.ariaBusy) return;
    button.ariaBusy = "true";
    await requestAccess("write", !account.user);
    button.ariaBusy = null;
  });
  return button;
}
