/**
 * How bookmarks open, when to ask for confirmation, and the language. All of these are rows, and other subsystems add
 * some too.
 */
import { SETTINGS_PAGE_PLACES, type SettingsPage } from "../../../core/ui/index.ts";
import { PAGE_ICONS } from "../page-icons.ts";

export const optionsPage: SettingsPage = {
  name: "config",
  place: SETTINGS_PAGE_PLACES.config,
  label: "[[Options =d6a206]]",
  icon: PAGE_ICONS.config,
  groups: [
    { name: "language" },
    { name: "opening", label: "[[Opening =stgope]]" },
    { name: "loss", label: "[[Before something is lost =stglos]]" },
    { name: "help", label: "[[Help along the way =stghel]]" },
  ],
  isShown: () => true,
};
