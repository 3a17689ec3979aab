/**
 * The rows of the display page. Their positions leave room for rows of other subsystems before, between and after them.
 */
import type { SettingsRow } from "../../../core/ui/index.ts";
import { colorRows } from "./colors.ts";
import { mixingRow } from "./mixing.ts";
import { motionRow } from "./motion.ts";
import { movingPictureRow } from "./moving-picture.ts";
import { valueRows } from "./values.ts";

export { displayPage } from "./display-page.ts";
export const displayRows: readonly SettingsRow[] = [motionRow, ...valueRows, movingPictureRow, ...colorRows, mixingRow];
