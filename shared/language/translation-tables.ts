/** The texts of the interface languages, each loaded when a page first needs it. English has none: markers hold it. */
import type { LanguageCode } from "./language-record.ts";
import type { TranslationTable } from "./translation-marker.ts";

export const translationTables: Record<Exclude<LanguageCode, "en">, () => Promise<TranslationTable>> = {
  de: async () => (await import("./translations/de.ts")).table,
  fr: async () => (await import("./translations/fr.ts")).table,
  es: async () => (await import("./translations/es.ts")).table,
};
