/** Answers questions on the page's own thread, where nobody keeps an index of the folders. */
import type { FolderNavigatorRecommendations, FolderRecommendationRequest } from "./types.ts";

type Engine = typeof import("./engine/index.ts");

/** The engine comes when somebody first asks. */
export const pageRecommender = {
  loadFolderRecommendationModel: (): Promise<Engine> => import("./engine/index.ts"),

  async loadFolderRecommendationCatalog(_engine: unknown): Promise<object> {
    return {};
  },

  recommendFolderNavigatorWithTools(
    { context: _, ...request }: FolderRecommendationRequest,
    { model, ...catalog }: { model: unknown },
  ): FolderNavigatorRecommendations {
    return (model as Engine).recommendFolderNavigatorWithTools(request, catalog);
  },
};
