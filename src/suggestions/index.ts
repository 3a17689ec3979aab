/**
 * Where a bookmark belongs. `draft/`: a bookmark that is being written; `engine/`: words, scores, names for new folders; `catalog/`:
 * topics that folders are about; `index/`: an account's folders and links, ready for questions; `worker/`: where the index runs, and the
 * page's side of it; `kept/`: its sealed copy on the device; `account/`: all of it for the open account.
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
