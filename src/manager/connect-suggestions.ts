/** Provides folder suggestions for the form for new bookmarks, the details, and the folder navigator. */
import { addHelperHooks } from "../add-helper/index.ts";
import { detailsHooks } from "../details/form/index.ts";
import { wholeTreeDecrypted } from "../encryption/index.ts";
import { navigatorHooks } from "../folders/navigator/index.ts";
import { canEditItems, isPublicPage } from "../server/state/index.ts";
import {
  FolderRecommendationClient,
  followAccountForSuggestions,
  loadFolderSuggestionTranslations,
  pageRecommender,
  startFolderSuggestions,
  suggestTags,
} from "../suggestions/account/index.ts";

/** Call this when a visit starts. */
export function connectSuggestions(visit: AbortSignal): void {
  followAccountForSuggestions(visit);
  navigatorHooks.pageRecommender = pageRecommender;
  navigatorHooks.loadFolderSuggestionTranslations = loadFolderSuggestionTranslations;
  detailsHooks.suggestTags = suggestTags;
  addHelperHooks.folderIndex = {
    prepare: () => FolderRecommendationClient.prepare(),
    // In the user's own account, this has started by then. Visitors of a collection only need it here.
    start: () => startFolderSuggestions(visit, wholeTreeDecrypted()),
    createRequestHandler: () => FolderRecommendationClient.createRequestHandler(),
    subscribe: (listener) => FolderRecommendationClient.subscribe(listener),
  };
}

/** Called when the first lists are there. Readers of a public collection don't need suggestions. */
export function indexFolders(visit: AbortSignal): void {
  if (!isPublicPage() || canEditItems()) startFolderSuggestions(visit, wholeTreeDecrypted());
}
