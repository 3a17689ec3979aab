/** The screen's own pages, and the rows of other features that have no folder of their own. One line for each file. */
import type { SettingsPage, SettingsParts, SettingsRow } from "../../core/ui/index.ts";
import { accountPage, accountRows } from "./account.ts";
import { dataPage, dataRows } from "./data.ts";
import { extensionPage } from "./extension.ts";
import { securityPage, securityRows } from "./security.ts";

const pages: SettingsPage[] = [extensionPage, accountPage, securityPage, dataPage];

const rows: SettingsRow[] = [...accountRows, ...securityRows, ...dataRows];

export const ownParts: SettingsParts = { pages, rows };
