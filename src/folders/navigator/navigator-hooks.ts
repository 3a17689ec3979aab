/**
 * Functions that the navigator needs for suggestions. If they are missing, there are none, and no space is reserved.
 */
import type { LanguageCode } from "../../../shared/language/index.ts";
import type {
  FolderNavigatorRecommendations,
  FolderRecommendationRequest,
  FolderSuggestionTranslations,
} from "../../suggestions/index.ts";

/** Finds folders within the page, for requests without a recommender */
export interface PageRecommender {
  loadFolderRecommendationModel(): Promise<unknown>;
  /** Possible names for new folders */
  loadFolderRecommendationCatalog(model: unknown): Promise<object>;
  /** With only the model, the answer contains existing folders but no names. */
  recommendFolderNavigatorWithTools(
    request: FolderRecommendationRequest,
    tools: { model: unknown },
  ): FolderNavigatorRecommendations;
}

export interface NavigatorHooks {
  pageRecommender?: PageRecommender;
  /** The translated names of new folders; undefined if the language needs none. */
  loadFolderSuggestionTranslations?(language: LanguageCode): Promise<FolderSuggestionTranslations | undefined>;
}

export const navigatorHooks: NavigatorHooks = {};
