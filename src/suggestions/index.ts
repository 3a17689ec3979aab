/**
 * Suggests folders and tags for a bookmark.
 *
 * - `draft/`: the bookmark that is being written
 * - `engine/`: words, scores, and names for new folders
 * - `catalog/`: topics for folders
 * - `index/`: the folders and links of an account, prepared for questions
 * - `worker/`: the worker that contains the index, and the page's connection to it
 * - `kept/`: the encrypted copy of the index on the device
 * - `account/`: suggestions for the open account
 */
export { draftFromExtractedPageData, recommendationDraftSignature, sanitizeDraft } from "./draft/draft.ts";
export { normalizeDraftUrl, parsableDraftUrl, titleFromUrl } from "./draft/draft-address.ts";
export { buildFolderLocations } from "./engine/folder-locations.ts";
export { buildFolderRecommendationRequest, draftFromBookmark } from "./engine/question.ts";
export { normalizeAddHelperRecommendationLimit } from "./engine/suggestion-limit.ts";
export { wordsFromValue } from "./engine/words.ts";
export type {
  CustomizableDraftField,
  FolderLocation,
  FolderNavigatorRecommendations,
  FolderRecommendationDraft,
  FolderRecommendationRequest,
  FolderRecommender,
  FolderSuggestionTranslations,
  LocatedDraft,
  NewFolderSuggestion,
} from "./types.ts";
