/** Gives folder suggestions to everybody who asks for them: the form for new bookmarks, the details, and the navigator in both. */
import { addHelperHooks } from "../add-helper/index.ts";
import { detailsHooks } from "../details/form/index.ts";
import { wholeTreeOpen } from "../encryption/index.ts";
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

/** Called when a visit begins. */
export function connectSuggestions(visit: AbortSignal): void {
  followAccountForSuggestions(visit);
  navigatorHooks.pageRecommender = pageRecommender;
  navigatorHooks.loadFolderSuggestionTranslations = loadFolderSuggestionTranslations;
  detailsHooks.suggestTags = suggestTags;
  addHelperHooks.folderIndex = {
    prepare: () => FolderRecommendationClient.prepare(),
    // In an own account it has begun by then. Visitors of a collection need it for this alone.
    start: () => startFolderSuggestions(visit, wholeTreeOpen()),
    createRequestHandler: () => FolderRecommendationClient.createRequestHandler(),
    subscribe: (listener) => FolderRecommendationClient.subscribe(listener),
  };
}

/** The first lists are there. Whoever only reads a collection never asks where anything belongs. */
export function learnFolders(visit: AbortSignal): void {
  if (!isPublicPage() || canEditItems()) startFolderSuggestions(visit, wholeTreeOpen());
}
