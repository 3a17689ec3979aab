/** The screen's own pages, and the rows of other features that have no folder of their own. One line for each file. */
import type { SettingsPage, SettingsParts, SettingsRow } from "../../core/ui/index.ts";
import { displayPage, displayRows } from "./display/index.ts";
import { extensionPage } from "./extension.ts";

const pages: SettingsPage[] = [extensionPage, displayPage];

const rows: SettingsRow[] = [...displayRows];

export const ownParts: SettingsParts = { pages, rows };
