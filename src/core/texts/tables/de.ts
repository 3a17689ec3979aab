/** The German texts of all subsystems, each of which has its own in `texts/de.json`, and those that several share. */
import type { TranslationTable } from "../../../../shared/language/index.ts";

const areas = import.meta.glob<TranslationTable>(
  ["../../../../shared/language/translations/de/*.json", "../../../*/texts/de.json"],
  { eager: true, import: "default" },
);

export const table: TranslationTable = Object.assign({}, ...Object.values(areas));
