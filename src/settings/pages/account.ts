/** The account itself: its picture, its name, and what it is opened with. Leaving it for good joins from elsewhere. */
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
  // A visitor's own account is none of a collection's business.
  isShown: () => !isPublicPage(),
  mount(body, signal) {
    mountAccountPicture(body, signal);
    mountAccountForm(body, signal);
  },
};
