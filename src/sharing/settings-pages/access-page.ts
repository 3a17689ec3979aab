/** "Access Control": whether a collection is public, who may see it, and users with their own permissions */
import { resolveAppUrl } from "../../core/addresses/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import {
  addSettingsGroup,
  addSettingsRow,
  addSwitchRow,
  fill,
  installXyselect,
  makeElement,
} from "../../core/ui/index.ts";
import { setPageFaviconFromOwner } from "../../lists/index.ts";
import { callProcedure } from "../../server/requests/index.ts";
import { type AnySetting, account, followSetting, isOn } from "../../server/state/index.ts";
import { collectionAddress } from "../publish/index.ts";
import { addPeople } from "./people.ts";
import { addPictureRow } from "./picture-row.ts";
import { addSettingSwitch, makeChoiceButtons } from "./setting-lines.ts";

/**
 * Fills the settings page that decides whether a collection has a public page, who can view it and
 * which requests visitors can make. The publish switch sends its own request and then redraws
 * itself from the account's state, which also shows or hides the groups for viewers and requests.
 * The mode and the request switches are ordinary settings, followed with followSetting so that the
 * texts match the current value. The signal is passed on to these followers and to the list of
 * people.
 */
const MODE = "access.mode";
/** Older collections store this value under the name of the request it allows. */
const MODES = {
  places: { public: "[[Unrestricted =00xzor0]]", restricted: "[[Restricted =d4wdafj]]" },
  means: { request: "restricted" },
};

export function mountAccessPage(body: HTMLElement, signal: AbortSignal): void {
  installXyselect();
  const page = addSettingsGroup(body);
  // Only the number 0 counts as unpublished. A value that isn't set yet reads as published.
  const isPublished = () => account.web_feed_publish !== 0;

  const viewers = addSettingsGroup(body);
  const name = "[[Who can view =dt7sd5i]]";
  addSettingsRow(viewers, { name }, makeChoiceButtons(MODE, name, MODES, signal));
  const modeStatus = makeElement("p", "settingsStatus");
  viewers.append(modeStatus);

  const requests = addSettingsGroup(body, "[[Requests =dx5o3yl]]");
  const toRead = makeElement("div");
  const toWrite = makeElement("div");
  requests.append(toRead, toWrite);
  addRequestSwitch(toRead, "access.requestRead", "[[Allow read requests =dn36czq]]", signal, [
    "[[Visitors cannot ask to see this Collection. =cstrd0]]",
    "[[Visitors can ask to see this Collection. =cstrd1]]",
  ]);
  addRequestSwitch(toWrite, "access.requestWrite", "[[Allow write requests =dftkyh0]]", signal, [
    "[[Visitors cannot request permission to make changes to this Collection. =d5q3h03]]",
    "[[Visitors can ask to make changes to this Collection. =cstwr1]]",
  ]);

  const show = () => {
    viewers.hidden = requests.hidden = !isPublished();
  };
  // Calls show once while it is being set up, so the groups for viewers and requests have to exist
  // before this line.
  addPublishSwitch(page, isPublished, show);
  addPictureRow(page, {
    text: { name: "[[Icon =csticn]]" },
    proc: "web_feed_image",
    icon: () => account.icon,
    alsoShownOn: ".collectionHeader .avatar",
    stored(icon) {
      Object.assign(account, { icon, icon_custom: true });
      setPageFaviconFromOwner(account);
    },
  });
  followSetting(
    MODE,
    (mode) => {
      // Tests for the two stored names of the restricted mode instead of for "public", so a
      // collection without a stored mode is treated as public. Read requests are pointless there
      // because visitors can already see everything, while write requests remain available in both
      // modes.
      const isPublic = mode !== "restricted" && mode !== "request";
      toRead.hidden = isPublic;
      modeStatus.textContent = lang(
        isPublic
          ? "[[Anyone with the address, and the password if there is one, can open it. =cstpub]]"
          : "[[Only the people below can open it. =cstres]]",
      );
    },
    signal,
  );
  addPeople(body, signal);
}

function addRequestSwitch(
  holder: HTMLElement,
  setting: AnySetting,
  name: string,
  signal: AbortSignal,
  [off, on]: readonly [string, string],
): void {
  addSettingSwitch(holder, setting, { name, hint: on }, signal);
  // Finds the first hint inside the holder. Each request switch therefore needs a holder of its
  // own, or the second one would rewrite the text of the first.
  const hint = holder.querySelector(".settingsHint")!;
  followSetting(
    setting,
    (value) => {
      hint.textContent = lang(isOn(value) ? on : off);
    },
    signal,
  );
}

/** Adds the switch for publishing the page. It shows the server's state, even while waiting for the answer. */
function addPublishSwitch(group: HTMLElement, isPublished: () => boolean, changed: () => void): void {
  const text = { name: "[[Public URL =6fshskw]]", hint: "[[Everyone you allow can open {url}. =csturl]]" };
  const control = addSwitchRow(group, "publicUrl", text);
  const hint = group.querySelector(".settingsHint")!;
  const show = () => {
    // The position is derived from the account and not from what was clicked: 1 when published,
    // otherwise 0.
    q(control).xyselect("value", isPublished() ? 1 : 0, true);
    hint.textContent = isPublished()
      ? fill(lang(text.hint), { url: resolveAppUrl(collectionAddress()).replace(/^https?:\/\//, "") })
      : lang("[[Public URL disabled. This Collection is private to you and approved administrators. =lt1mdt6]]");
    changed();
  };
  const publish = async (isWanted: boolean) => {
    control.ariaBusy = "true";
    try {
      // Spreading false adds no field, so switching off sends the request without "enabled"
      // instead of with the value "false".
      const { web_feed_publish } = await callProcedure(
        "web_feed_publish",
        { sync: () => account.sync, ...(isWanted && { enabled: "true" }) },
        { sync: "collection publish", appliesEvents: true },
      );
      account.web_feed_publish = web_feed_publish;
    } catch (error) {
      // A canceled request is no failure to report. The return still passes through finally, which
      // clears the busy mark, but skips the redraw at the end.
      if (codeOf(error) === REQUEST_CANCELED) return;
      const failure = isWanted
        ? "[[The page could not be switched on. Please try again. =shronf]]"
        : "[[The page could not be switched off. Others can still open it. =shroff]]";
      showHardMessage(lang(failure));
    } finally {
      control.ariaBusy = null;
    }
    show();
  };
  q(control).xyselect({
    cols: 2,
    done(place) {
      // Puts the switch back before the request starts. If the page is private and the user picks
      // place 1, the switch returns to 0, and the redraw after the answer moves it to 1. After a
      // failure it stays at 0, which is still the state of the account.
      show();
      void publish(place === 1);
    },
  });
  show();
}
