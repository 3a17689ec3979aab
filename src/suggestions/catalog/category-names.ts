/**
 * The names of suggested folders in the language of the interface. The page takes them from here, without the topics themselves,
 * which only the engine reads.
 */
import type { LanguageCode } from "../../../shared/language/index.ts";
import type { FolderSuggestionTranslations } from "../types.ts";
import type { NameTable } from "./names/name-table.ts";
import { folderWildcardAssociations } from "./wildcards.ts";

const tables: Record<Exclude<LanguageCode, "en">, () => Promise<{ categories: NameTable; templates: NameTable }>> = {
  de: () => import("./names/de.ts"),
  es: () => import("./names/es.ts"),
  fr: () => import("./names/fr.ts"),
};

/** Loads the names in a language at its first use. There are none for English, in which the topics are written. */
export async function categoryNames(language: LanguageCode): Promise<FolderSuggestionTranslations | undefined> {
  if (language === "en") return;
  const { categories, templates } = await tables[language]();
  const wildcards = folderWildcardAssociations.map(({ id, suggestions }) => [
    id,
    suggestions.flatMap((template) => templates[template] ?? []),
  ]);
  return { categories, wildcards: Object.fromEntries(wildcards) };
}
