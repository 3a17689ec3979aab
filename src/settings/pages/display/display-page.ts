/** The look of the account: motion, the background picture, and the lists */
import "./display-page.css";
import { SETTINGS_PAGE_PLACES, type SettingsPage } from "../../../core/ui/index.ts";
import { PAGE_ICONS } from "../page-icons.ts";

export const displayPage: SettingsPage = {
  name: "theme",
  place: SETTINGS_PAGE_PLACES.theme,
  label: "[[Display =d6a207]]",
  icon: PAGE_ICONS.theme,
  groups: [
    { name: "all" },
    { name: "background", label: "[[Behind the lists =stdbeh]]" },
    { name: "lists", label: "[[Lists =stdlst]]" },
  ],
  isShown: () => true,
};
