/** The account's picture in the settings, with buttons for changing and removing it */
import "./account-picture.css";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { loadAvatarPreview } from "../../core/images/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement, makeGlyph, makeSettingsButton } from "../../core/ui/index.ts";
import { bindAvatarUpload } from "../../lists/index.ts";
import { callNow } from "../../server/requests/index.ts";
import { account, announceAccountChange, onAccountChange } from "../../server/state/index.ts";

const PERSON = "M7 8a5 5 0 1 0 10 0 5 5 0 1 0-10 0M20 21a8 8 0 0 0-16 0";

export function mountAccountPicture(body: HTMLElement, signal: AbortSignal): void {
  const holder = makeElement("div", "accountPicture settingsRow");
  const picture = makeElement("span", "uptakeIcon avatar");
  picture.append(makeGlyph(PERSON));
  const change = makeSettingsButton({ label: "[[Change picture =stpicc]]" });
  const remove = makeSettingsButton({ label: "[[Remove =stpicr]]", press: removePicture });
  remove.classList.add("plain");
  const buttons = makeElement("div", "settingsButtons");
  buttons.append(change, remove);
  holder.append(picture, buttons);
  body.append(holder);

  const show = () => {
    void loadAvatarPreview(picture, account.icon);
    // The focused button may be hidden now.
    if (!account.icon && document.activeElement === remove) change.focus();
    remove.hidden = !account.icon;
  };
  show();
  onAccountChange("account", show, signal);
  bindAvatarUpload(change, "account_icon", setPicture, { shownOn: () => [picture] });
}

/** Notifies everything that shows the picture. */
function setPicture(icon: string): void {
  account.icon = icon;
  void announceAccountChange("account", { key: "icon", value: icon }, true);
}

async function removePicture(): Promise<void> {
  const { hash, icon } = account;
  setPicture("");
  try {
    await callNow("account_icon_remove", { sync: () => account.sync }, { sync: "user", appliesEvents: true });
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED || account.hash !== hash) return;
    if (!account.icon) setPicture(icon);
    showHardMessage(lang("[[Your picture could not be removed. Please try again. =stpicf]]"));
  }
}
