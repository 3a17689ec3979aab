/** The page with the history of all releases */
import { SETTINGS_PAGE_PLACES, type SettingsPage } from "../../core/ui/index.ts";
import { createVersionLog } from "../version-log/index.ts";
import { PAGE_ICONS } from "./page-icons.ts";

export const versionLogPage: SettingsPage = {
  name: "log",
  place: SETTINGS_PAGE_PLACES.log,
  label: "[[Version Log =d6a209]]",
  icon: PAGE_ICONS.log,
  isShown: () => true,
  mount(body) {
    const log = createVersionLog();
    body.append(log);
    body.addEventListener("activated", () => void log.load({ reset: true }));
  },
};
