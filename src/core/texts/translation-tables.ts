/**
 * The texts of the interface languages. Each is loaded when a page first needs it. English needs no table, because it
 * is in the markers.
 */
import type { LanguageCode, TranslationTable } from "../../../shared/language/index.ts";

export const translationTables: Record<Exclude<LanguageCode, "en">, () => Promise<TranslationTable>> = {
  de: async () => (await import("./tables/de.ts")).table,
  fr: async () => (await import("./tables/fr.ts")).table,
  es: async () => (await import("./tables/es.ts")).table,
};
