/** What the navigator asks of those who know where bookmarks belong. What is missing isn't there, and the place for it stays closed. */
import type { LanguageCode } from "../../../shared/language/index.ts";
import type {
  FolderNavigatorRecommendations,
  FolderRecommendationRequest,
  FolderSuggestionTranslations,
} from "../../suggestions/index.ts";

/** Finds folders on the page itself, for questions that bring no recommender. */
export interface PageRecommender {
  loadFolderRecommendationModel(): Promise<unknown>;
  /** The names that new folders could have. */
  loadFolderRecommendationCatalog(model: unknown): Promise<object>;
  /** With the model alone the answer has existing folders and no names. */
  recommendFolderNavigatorWithTools(
    request: FolderRecommendationRequest,
    tools: { model: unknown },
  ): FolderNavigatorRecommendations;
}

export interface NavigatorHooks {
  pageRecommender?: PageRecommender;
  /** The names of new folders in a language; nothing for one that needs none. */
  loadFolderSuggestionTranslations?(language: LanguageCode): Promise<FolderSuggestionTranslations | undefined>;
}

export const navigatorHooks: NavigatorHooks = {};
