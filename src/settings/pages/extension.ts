/** The settings that the browser extension shares with this page: the amount of motion */
import { addSwitchRow, SETTINGS_PAGE_PLACES, type SettingsPage } from "../../core/ui/index.ts";
import { bindSwitch, isPublicPage } from "../../server/state/index.ts";
import { PAGE_ICONS } from "./page-icons.ts";

export const extensionPage: SettingsPage = {
  name: "extension",
  place: SETTINGS_PAGE_PLACES.extension,
  label: "[[Extension =d6a201]]",
  icon: PAGE_ICONS.extension,
  // The setting belongs to the account.
  isShown: () => !isPublicPage(),
  mount(body, signal) {
    const text = {
      name: "[[Reduce motion =stmoti]]",
      hint: "[[Everything appears and disappears instantly. =stmoth]]",
    };
    bindSwitch(addSwitchRow(body, "reducedMotion", text), "reducedMotion", {}, signal);
  },
};
