/** The screen's own pages, and the rows of other features that have no folder of their own. One line for each file. */
import type { SettingsPage, SettingsParts, SettingsRow } from "../../core/ui/index.ts";
import { contactPage } from "./contact.ts";
import { extensionPage } from "./extension.ts";
import { mobilePage } from "./mobile.ts";
import { navigationPage } from "./navigation.ts";
import { waysPage } from "./ways/ways-page.ts";

const pages: SettingsPage[] = [
  // One a line, so that additions don't meet.
  extensionPage,
  mobilePage,
  waysPage,
  navigationPage,
  contactPage,
];

const rows: SettingsRow[] = [];

export const ownParts: SettingsParts = { pages, rows };
