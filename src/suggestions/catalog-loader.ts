/** Brings the names that new folders could have, once for each thread that asks. */
import { buildCategoryIndex } from "./engine/categories.ts";
import type { FolderRecommendationCatalog } from "./engine/recommendations.ts";

let loading: Promise<FolderRecommendationCatalog> | undefined;

/** A load that has failed is forgotten, so that the next question tries again. */
export function loadFolderRecommendationCatalog(): Promise<FolderRecommendationCatalog> {
  loading ??= load().catch((error: unknown) => {
    loading = undefined;
    throw error;
  });
  return loading;
}

async function load(): Promise<FolderRecommendationCatalog> {
  return { categories: [], categoryIndex: buildCategoryIndex([]), wildcardCategories: [] };
}
