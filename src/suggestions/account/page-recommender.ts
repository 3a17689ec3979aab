/** Finds folders in the page's main thread if there is no index. */
import type { LanguageCode } from "../../../shared/language/index.ts";
import type {
  FolderNavigatorRecommendations,
  FolderRecommendationRequest,
  FolderSuggestionTranslations,
} from "../types.ts";

type Engine = typeof import("../engine/index.ts");

/** The engine is loaded on first use. */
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

/** The names of new folders in the page's language; undefined for English */
export async function loadFolderSuggestionTranslations(
  language: LanguageCode,
): Promise<FolderSuggestionTranslations | undefined> {
  return (await import("../catalog/category-names.ts")).categoryNames(language);
}
