/**
 * The account itself: its picture, its name, and the data for signing in. Another subsystem adds deleting the account.
 */
import { SETTINGS_PAGE_PLACES, type SettingsPage } from "../../core/ui/index.ts";
import { isPublicPage } from "../../server/state/index.ts";
import { mountAccountForm } from "./account-form.ts";
import { mountAccountPicture } from "./account-picture.ts";
import { PAGE_ICONS } from "./page-icons.ts";

export const accountPage: SettingsPage = {
  name: "account",
  place: SETTINGS_PAGE_PLACES.account,
  label: "[[Account =d6a10c]]",
  icon: PAGE_ICONS.account,
  groups: [{ name: "news" }, { name: "leave", label: "[[Leave for good =stleav]]" }],
  // The settings of a collection don't include its visitor's account.
  isShown: () => !isPublicPage(),
  mount(body, signal) {
    mountAccountPicture(body, signal);
    mountAccountForm(body, signal);
  },
};
