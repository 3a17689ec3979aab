/** Answers questions on the page's own thread, where nobody keeps an index of the folders. */
import type { LanguageCode } from "../../../shared/language/index.ts";
import type {
  FolderNavigatorRecommendations,
  FolderRecommendationRequest,
  FolderSuggestionTranslations,
} from "../types.ts";

type Engine = typeof import("../engine/index.ts");

/** The engine comes when somebody first asks. */
export const pageRecommender = {
  loadFolderRecommendationModel: (): Promise<Engine> => import("../engine/index.ts"),

  loadFolderRecommendationCatalog: async (): Promise<object> =>
    (await import("../catalog-loader.ts")).loadFolderRecommendationCatalog(),

  recommendFolderNavigatorWithTools(
    request: FolderRecommendationRequest,
    { model, ...catalog }: { model: unknown },
  ): FolderNavigatorRecommendations {
    return (model as Engine).recommendFolderNavigatorWithTools(request, catalog);
  },
};

/** The names of new folders in the language of the page; nothing for English. */
export async function loadFolderSuggestionTranslations(
  language: LanguageCode,
): Promise<FolderSuggestionTranslations | undefined> {
  return (await import("../catalog/category-names.ts")).categoryNames(language);
}
