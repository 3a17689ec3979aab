/**
 * Where a bookmark belongs: the folders of an account as they are found and named, the bookmark that somebody is writing, and
 * the questions and answers between those who file bookmarks and those who know the folders.
 */
export type {
  CustomizableDraftField,
  FiledDraft,
  FolderLocation,
  FolderNavigatorRecommendations,
  FolderRecommendationContext,
  FolderRecommendationDraft,
  FolderRecommendationRequest,
  FolderRecommender,
  FolderSuggestionTranslations,
  NewFolderSuggestion,
} from "./types.ts";
