/**
 * The names of suggested folders in the language of the interface. Pages load only these, because the engine alone
 * needs the topics.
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

/** Loads the names in a language on first use. There are none for English, the language of the topics. */
export async function categoryNames(language: LanguageCode): Promise<FolderSuggestionTranslations | undefined> {
  if (language === "en") return;
  const { categories, templates } = await tables[language]();
  const wildcards = folderWildcardAssociations.map(({ id, suggestions }) => [
    id,
    suggestions.flatMap((template) => templates[template] ?? []),
  ]);
  return { categories, wildcards: Object.fromEntries(wildcards) };
}
