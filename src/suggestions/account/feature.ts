/**
 * How folder suggestions start with a visit of the manager page: they index the open account and follow its changes.
 */
import { normalizeTag } from "../../../shared/bookmarks/index.ts";
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { currentLanguage } from "../../core/texts/index.ts";
import { account, onAccountChange } from "../../server/state/index.ts";
import type { TagSuggestion } from "../engine/tag-suggestions.ts";
import { KeptIndex, keyOfOpenAccount } from "../kept/keep-index.ts";
import type { LocatedDraft } from "../types.ts";
import { IndexClient } from "../worker/client.ts";
import { connectPage, connectWorker } from "../worker/ports.ts";
import { loadFolderSuggestionTranslations } from "./page-recommender.ts";

interface TagSuggestionsToShow {
  savedTags: readonly Pick<TagSuggestion, "tag" | "label" | "count">[];
  suggestedTags: readonly Pick<TagSuggestion, "tag" | "label">[];
}

/** The only instance of the page */
export const FolderRecommendationClient = new IndexClient([connectWorker, connectPage]);

const keptIndex = new KeptIndex(FolderRecommendationClient);

/** Makes this device store the index of the open account. Resolves with false if that isn't possible or not allowed. */
export const configureFolderRecommendationCache = () => keptIndex.configure();

/** Deletes the stored index of the open account from this device. The index in memory isn't affected. */
export const clearFolderRecommendationCache = () => keptIndex.clear();

/**
 * Starts indexing the open account, if that hasn't happened yet. `whenOpen` resolves when the account's first rows are
 * there and all texts are decrypted.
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

/** Called when a visit starts. */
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

/** Suggests tags for the tag field, in the page's language. */
export async function suggestTags({ draft }: { draft: LocatedDraft }): Promise<TagSuggestionsToShow | null> {
  const answer = await FolderRecommendationClient.queryTags({ draft });
  if (!answer) return null;
  const names = await loadFolderSuggestionTranslations(currentLanguage()).catch(reportCaughtError);
  const savedTags = answer.savedTags.map(({ count, label, tag }) => ({ tag, label, count }));
  const own = new Set(savedTags.map(({ tag }) => normalizeTag(tag)));
  const suggestedTags = answer.suggestedTags
    .map(({ label, tag }) => ({ tag, label: names?.categories[tag] ?? label }))
    // Translated topics may have the same name as an existing tag.
    .filter(({ label }) => !own.has(normalizeTag(label)));
  return { savedTags, suggestedTags };
}
