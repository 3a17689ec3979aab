/** The screen's own pages, and the rows of other features that have no folder of their own. One line for each file. */
import type { SettingsPage, SettingsParts, SettingsRow } from "../../core/ui/index.ts";
import { extensionPage } from "./extension.ts";

const pages: SettingsPage[] = [extensionPage];

const rows: SettingsRow[] = [];

export const ownParts: SettingsParts = { pages, rows };
