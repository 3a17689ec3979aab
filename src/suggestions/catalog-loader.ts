/** Loads the possible names for new folders, once per thread. */
import { LANGUAGES } from "../../shared/language/index.ts";
import { buildCategoryIndex } from "./engine/categories.ts";
import type { FolderRecommendationCatalog } from "./engine/recommendations.ts";

let loading: Promise<FolderRecommendationCatalog> | undefined;

/** After a failed load, the next request tries again. */
export function loadFolderRecommendationCatalog(): Promise<FolderRecommendationCatalog> {
  // Calls that overlap share this one promise, so the catalog is built once. The error is rethrown
  // so that those already waiting see the failure too.
  loading ??= load().catch((error: unknown) => {
    loading = undefined;
    throw error;
  });
  return loading;
}

async function load(): Promise<FolderRecommendationCatalog> {
  const { categoryNames, folderCategoryAssociations, folderWildcardAssociations } = await import("./catalog/index.ts");
  const translations = (await Promise.all(LANGUAGES.map(categoryNames))).filter((names) => names !== undefined);
  // A topic without a name in some language gets a shorter list, so a position in `translations`
  // doesn't tell the language.
  const categories = folderCategoryAssociations.map((category) => ({
    ...category,
    translations: translations.flatMap((names) => names.categories[category.id] ?? []),
  }));
  // The index must be built from the extended categories, since the raw ones lack the
  // translations.
  return { categories, categoryIndex: buildCategoryIndex(categories), wildcardCategories: folderWildcardAssociations };
}
