/**
 * What the list of pages takes of the display page. Its rows leave room for those of other subsystems: places before, between
 * and behind them.
 */
import type { SettingsRow } from "../../../core/ui/index.ts";
import { colorRows } from "./colors.ts";
import { mixingRow } from "./mixing.ts";
import { motionRow } from "./motion.ts";
import { movingPictureRow } from "./moving-picture.ts";
import { valueRows } from "./values.ts";

export { displayPage } from "./display-page.ts";
export const displayRows: readonly SettingsRow[] = [motionRow, ...valueRows, movingPictureRow, ...colorRows, mixingRow];
