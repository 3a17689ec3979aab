/** The suggested names for new folders, in the page's language. Doesn't use the DOM. */
import type { FolderSuggestionTranslations, NewFolderSuggestion } from "../../suggestions/index.ts";

function translate(suggestion: NewFolderSuggestion, translations: FolderSuggestionTranslations): string {
  const { capture = "", id, templateIndex = 0, wildcard, wildcardId = "" } = suggestion;
  if (wildcard) {
    const template = translations.wildcards[wildcardId]?.[templateIndex];
    if (typeof template !== "string") throw new Error("Missing folder suggestion template translation.");
    return template.replaceAll("$1", () => capture);
  }
  const name = translations.categories[id];
  if (!name?.trim()) throw new Error(`Missing folder suggestion translation: ${id}`);
  return name;
}

/**
 * Returns each name once, in its first spelling. A translated name may equal that of an existing folder; in English,
 * the suggestions already avoid this. Throws if a translation is missing.
 */
export function suggestedNames(
  suggestions: readonly NewFolderSuggestion[],
  translations: FolderSuggestionTranslations | undefined,
  isTaken: (lowerCaseName: string) => boolean,
): string[] {
  const names = new Map<string, string>();
  for (const suggestion of suggestions) {
    const name = (translations ? translate(suggestion, translations) : String(suggestion.label ?? "")).trim();
    const key = name.toLocaleLowerCase();
    if (name && !names.has(key) && !(translations && isTaken(key))) names.set(key, name);
  }
  return [...names.values()];
}
