/** The options page, and single rows on other pages */
import type { SettingsRow } from "../../../core/ui/index.ts";
import { languageRow } from "./language.ts";
import { scriptRows } from "./script-bookmarks.ts";
import { switchRows } from "./switches.ts";

export { optionsPage } from "./options-page.ts";
export const optionsRows: readonly SettingsRow[] = [languageRow, ...switchRows, ...scriptRows];
