/**
 * Access to the account, and the rights of pages. Encryption and other ways to log in are added by other subsystems.
 */
import { askToLogOut, askToLogOutEverywhere, askToLogOutOthers } from "../../accounts/logout/index.ts";
import { addButtonRow, SETTINGS_PAGE_PLACES, type SettingsPage, type SettingsRow } from "../../core/ui/index.ts";
import { isPublicPage } from "../../server/state/index.ts";
import { PAGE_ICONS } from "./page-icons.ts";

export const securityPage: SettingsPage = {
  name: "security",
  place: SETTINGS_PAGE_PLACES.security,
  label: "[[Security =jbs017]]",
  icon: PAGE_ICONS.security,
  groups: [
    { name: "encryption", label: "[[End-to-end encryption =stgenc]]" },
    { name: "login", label: "[[Logging in =stglin]]" },
    { name: "logout", label: "[[Logging out =stglou]]" },
    { name: "pages", label: "[[What pages may do =stgpag]]" },
  ],
  isShown: () => true,
};

function logoutRow(place: number, id: string, name: string, press: () => unknown): SettingsRow {
  return {
    page: "security",
    group: "logout",
    place,
    isShown: () => !isPublicPage(),
    mount(holder) {
      const { buttons } = addButtonRow(holder, { name }, { id, label: "[[Log out =tok918]]", press });
      // Three buttons have the same label, so add the name of the line for screen readers.
      buttons[0]!.ariaLabel = `${buttons[0]!.textContent}: ${holder.querySelector(".settingsName")!.textContent}`;
    },
  };
}

export const securityRows: readonly SettingsRow[] = [
  logoutRow(10, "logoutThisSession", "[[This device =stlohe]]", askToLogOut),
  logoutRow(20, "revokeOtherTokens", "[[All other devices =stloot]]", askToLogOutOthers),
  logoutRow(30, "revokeAllTokens", "[[Everywhere =stloev]]", askToLogOutEverywhere),
];
