/** What others may use of the engine. It is loaded when somebody first asks where a bookmark belongs. */
export { buildCategoryIndex } from "./categories.ts";
export { buildFolderRecommendationContext } from "./folder-profiles.ts";
export { type FolderRecommendationCatalog, recommendFolderNavigatorWithTools } from "./recommendations.ts";
