/** How folder suggestions start with a visit of the manager page: they learn the open account and follow its changes. */
import { normalizeTag } from "../../../shared/bookmarks/index.ts";
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { currentLanguage } from "../../core/texts/index.ts";
import { AppState, type BookmarksState, onAccountChange } from "../../server/state/index.ts";
import type { TagSuggestion } from "../engine/tag-suggestions.ts";
import { KeptIndex, keyOfOpenAccount } from "../kept/keep-index.ts";
import type { FiledDraft } from "../types.ts";
import { IndexClient } from "../worker/client.ts";
import { connectPage, connectWorker } from "../worker/ports.ts";
import { loadFolderSuggestionTranslations } from "./page-recommender.ts";

interface TagSuggestionsToShow {
  savedTags: readonly Pick<TagSuggestion, "tag" | "label" | "count">[];
  suggestedTags: readonly Pick<TagSuggestion, "tag" | "label">[];
}

const account = AppState.bookmarks as BookmarksState;

/** The one of the page. */
export const FolderRecommendationClient = new IndexClient([connectWorker, connectPage]);

const keptIndex = new KeptIndex(FolderRecommendationClient);

/** Has this device keep the index of the open account. False where it can't, or isn't to. */
export const configureFolderRecommendationCache = () => keptIndex.configure();

/** Deletes what this device keeps of the open account's index. The index itself goes on. */
export const clearFolderRecommendationCache = () => keptIndex.clear();

/**
 * Begins with the open account, unless that has happened. `whenOpen`: the account's first rows are there, and all of its texts are
 * open.
 */
export function startFolderSuggestions(visit: AbortSignal, whenOpen: Promise<unknown>): void {
  FolderRecommendationClient.start(
    {
      accountId: account.hash,
      tree: () => account.stack,
      checkpoint: String(account.sync),
      getKey: keyOfOpenAccount,
      whenOpen,
    },
    visit,
  );
}

/** Called when a visit begins. */
export function followAccountForSuggestions(visit: AbortSignal): void {
  keptIndex.follow(visit);
  onAccountChange(
    "items",
    ({ events }) =>
      FolderRecommendationClient.follow(
        events.filter(({ table }) => table === "stack").map(({ stack_id }) => Number(stack_id)),
        String(account.sync),
      ),
    visit,
  );
}

/** Answers the field of tags, in the language of the page. */
export async function suggestTags({ draft }: { draft: FiledDraft }): Promise<TagSuggestionsToShow | null> {
  const answer = await FolderRecommendationClient.queryTags({ draft });
  if (!answer) return null;
  const names = await loadFolderSuggestionTranslations(currentLanguage()).catch(reportCaughtError);
  const savedTags = answer.savedTags.map(({ count, label, tag }) => ({ tag, label, count }));
  const own = new Set(savedTags.map(({ tag }) => normalizeTag(tag)));
  const suggestedTags = answer.suggestedTags
    .map(({ label, tag }) => ({ tag, label: names?.categories[tag] ?? label }))
    // In translation a topic can be called like a tag that the account has.
    .filter(({ label }) => !own.has(normalizeTag(label)));
  return { savedTags, suggestedTags };
}
