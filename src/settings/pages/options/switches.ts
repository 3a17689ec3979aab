/** The account's switches that need nothing but a name. Each is a line in the table below. */
import type { SettingName } from "../../../../shared/protocol/index.ts";
import { addSwitchRow, type SettingsPageName, type SettingsRow, type SettingsText } from "../../../core/ui/index.ts";
import { bindSwitch, canUsePrivateProxy, isPublicPage, type SwitchOptions } from "../../../server/state/index.ts";

interface Switch extends SettingsText, SwitchOptions {
  readonly setting: SettingName;
  readonly page: SettingsPageName;
  readonly group: string;
  readonly place: number;
}

const SWITCHES: readonly Switch[] = [
  {
    setting: "autoOpenBookmark",
    page: "config",
    group: "opening",
    place: 10,
    name: "[[Open with one click =stauto]]",
    hint: "[[A click on a bookmark also opens its page. =stauth]]",
  },
  {
    setting: "openLinksInNewTab",
    page: "config",
    group: "opening",
    place: 20,
    name: "[[Open in a new tab =sttabn]]",
  },
  {
    setting: "notEmptyFolderSafeguard",
    page: "config",
    group: "loss",
    place: 10,
    name: "[[Protect full folders =stfull]]",
    hint: "[[Deleting one asks you to type a word. =stfulh]]",
  },
  {
    setting: "selectionSafeguard",
    page: "config",
    group: "loss",
    place: 20,
    name: "[[Protect selections =stsele]]",
    hint: "[[Deleting several items asks you to type a word. =stselh]]",
  },
  {
    setting: "moveConfirmation",
    page: "config",
    group: "loss",
    place: 30,
    name: "[[Ask before moving =stmove]]",
  },
  { setting: "reminders", page: "config", group: "help", place: 10, name: "[[Reminders =stremi]]" },
  {
    setting: "newsletter",
    page: "account",
    group: "news",
    place: 10,
    name: "[[News by e-mail =stnews]]",
    hint: "[[When there is something new, a few times a year. =stnewh]]",
  },
  {
    setting: "strongPassword",
    page: "security",
    group: "login",
    place: 20,
    name: "[[Long passwords only =stlong]]",
    hint: "[[A new password needs at least 12 characters. =stlonh]]",
  },
  {
    setting: "proxy",
    page: "security",
    group: "pages",
    place: 10,
    name: "[[Fetch titles and icons =stfetc]]",
    hint: "[[Our server reads the pages you save. =stfeth]]",
    // Until the user has chosen, this depends on whether the account is encrypted.
    isOn: canUsePrivateProxy,
  },
];

export const switchRows: readonly SettingsRow[] = SWITCHES.map(({ group, page, place, setting, ...row }) => ({
  page,
  group,
  place,
  // Visitors of a public collection have no account with these settings.
  isShown: () => !isPublicPage(),
  mount: (holder, signal) => bindSwitch(addSwitchRow(holder, setting, row), setting, row, signal),
}));
