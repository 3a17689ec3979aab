/** The screen's own pages, and the rows of other features that have no folder of their own. One line for each file. */
import type { SettingsPage, SettingsParts, SettingsRow } from "../../core/ui/index.ts";
import { accountPage } from "./account.ts";
import { appPage } from "./app/index.ts";
import { dataPage, dataRows } from "./data.ts";
import { displayPage, displayRows } from "./display/index.ts";
import { extensionPage } from "./extension.ts";
import { securityPage, securityRows } from "./security.ts";
import { versionLogPage } from "./version-log.ts";

const pages: SettingsPage[] = [
  extensionPage,
  appPage,
  accountPage,
  securityPage,
  dataPage,
  displayPage,
  versionLogPage,
];

const rows: SettingsRow[] = [...securityRows, ...dataRows, ...displayRows];

export const ownParts: SettingsParts = { pages, rows };
