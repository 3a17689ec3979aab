/** The French texts of all subsystems, each from its `texts/fr.json`, and the shared ones */
import type { TranslationTable } from "../../../../shared/language/index.ts";

const areas = import.meta.glob<TranslationTable>(
  ["../../../../shared/language/translations/fr/*.json", "../../../*/texts/fr.json"],
  { eager: true, import: "default" },
);

export const table: TranslationTable = Object.assign({}, ...Object.values(areas));
