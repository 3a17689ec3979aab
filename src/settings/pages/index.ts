/**
 * The pages of the settings screen, and the rows of features that have no folder of their own. One line for each file.
 */
import type { SettingsPage, SettingsParts, SettingsRow } from "../../core/ui/index.ts";
import { accountPage } from "./account.ts";
import { appPage, formShortcutRow } from "./app/index.ts";
import { contactPage } from "./contact.ts";
import { dataPage, dataRows } from "./data.ts";
import { displayPage, displayRows } from "./display/index.ts";
import { extensionPage } from "./extension.ts";
import { mobilePage } from "./mobile.ts";
import { navigationPage } from "./navigation.ts";
import { optionsPage, optionsRows } from "./options/index.ts";
import { securityPage, securityRows } from "./security.ts";
import { versionLogPage } from "./version-log.ts";
import { waysPage } from "./ways/ways-page.ts";

const pages: SettingsPage[] = [
  // In the order of the list, one per line
  extensionPage,
  appPage,
  accountPage,
  securityPage,
  dataPage,
  optionsPage,
  mobilePage,
  displayPage,
  waysPage,
  navigationPage,
  versionLogPage,
  contactPage,
];

const rows: SettingsRow[] = [
  // One group per line
  ...securityRows,
  ...dataRows,
  ...optionsRows,
  formShortcutRow,
  ...displayRows,
];

export const builtInParts: SettingsParts = { pages, rows };
