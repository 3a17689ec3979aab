/** The German texts of all subsystems, each from its `texts/de.json`, and the shared ones */
import type { TranslationTable } from "../../../../shared/language/index.ts";

const areas = import.meta.glob<TranslationTable>(
  ["../../../../shared/language/translations/de/*.json", "../../../*/texts/de.json"],
  { eager: true, import: "default" },
);

export const table: TranslationTable = Object.assign({}, ...Object.values(areas));
