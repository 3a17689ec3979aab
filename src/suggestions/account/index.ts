/** Suggestions for the open account */
export {
  clearFolderRecommendationCache,
  FolderRecommendationClient,
  followAccountForSuggestions,
  startFolderSuggestions,
  suggestTags,
} from "./feature.ts";
export { loadFolderSuggestionTranslations, pageRecommender } from "./page-recommender.ts";

/** The line in the settings, loaded with these */
export const loadKeptSuggestionsRow = async () => (await import("../kept/settings-row.ts")).keptSuggestionsRow;
