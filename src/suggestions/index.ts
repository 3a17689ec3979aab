/**
 * Where a bookmark belongs: the folders of an account as they are found and named, the bookmark that somebody is writing, and
 * the questions and answers between those who file bookmarks and those who know the folders. `account/` answers them for the open
 * account.
 */
export {
  customizableDraftFields,
  draftFromExtractedPageData,
  type ExtractedPageData,
  recommendationDraftSignature,
  sanitizeDraft,
} from "./draft/draft.ts";
export { normalizeDraftUrl, parsableDraftUrl, titleFromUrl } from "./draft/draft-address.ts";
export { buildFolderLocations } from "./engine/folder-locations.ts";
export { buildFolderRecommendationRequest, draftFromBookmark } from "./engine/question.ts";
export { normalizeAddHelperRecommendationLimit } from "./engine/suggestion-limit.ts";
export { wordsFromValue } from "./engine/words.ts";
export type {
  CustomizableDraftField,
  FiledDraft,
  FolderLocation,
  FolderNavigatorRecommendations,
  FolderRecommendationDraft,
  FolderRecommendationRequest,
  FolderRecommender,
  FolderSuggestionTranslations,
  NewFolderSuggestion,
} from "./types.ts";
