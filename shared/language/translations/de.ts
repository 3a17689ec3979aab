/** The German texts of all areas, loaded when a page first needs them. */
import type { TranslationTable } from "../translation-marker.ts";

const areas = import.meta.glob<TranslationTable>("./de/*.json", { eager: true, import: "default" });

export const table: TranslationTable = Object.assign({}, ...Object.values(areas));
