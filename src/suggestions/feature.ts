/** How folder suggestions start with a visit of the manager page: they learn the open account and follow its changes. */
import { AppState, type BookmarksState, onAccountChange } from "../server/state/index.ts";
import type { TagSuggestion } from "./engine/tag-suggestions.ts";
import type { FiledDraft } from "./types.ts";
import { IndexClient } from "./worker/client.ts";
import { connectPage, connectWorker } from "./worker/ports.ts";

interface TagSuggestionsToShow {
  savedTags: readonly Pick<TagSuggestion, "tag" | "label" | "count">[];
  suggestedTags: readonly Pick<TagSuggestion, "tag" | "label" | "count">[];
}

const account = AppState.bookmarks as BookmarksState;

/** The one of the page. */
export const FolderRecommendationClient = new IndexClient([connectWorker, connectPage]);

/**
 * Begins with the open account, unless that has happened. `whenOpen`: the account's first rows are there, and all of its texts are
 * open.
 */
export function startFolderSuggestions(visit: AbortSignal, whenOpen: Promise<unknown>): void {
  FolderRecommendationClient.start(
    {
      accountId: account.hash,
      tree: () => account.stack,
      checkpoint: () => String(account.sync ?? ""),
      whenOpen,
    },
    visit,
  );
}

/** Called when a visit begins. */
export function followAccountForSuggestions(visit: AbortSignal): void {
  onAccountChange(
    "items",
    ({ events }) => FolderRecommendationClient.follow(events.map(({ stack_id }) => Number(stack_id)).filter(Boolean)),
    visit,
  );
}

/** Answers the field of tags. */
export async function suggestTags({ draft }: { draft: FiledDraft }): Promise<TagSuggestionsToShow | null> {
  const answer = await FolderRecommendationClient.queryTags({ draft });
  if (!answer) return null;
  // Where a tag comes from is said by its place.
  return { savedTags: answer.savedTags.map(shown), suggestedTags: answer.suggestedTags.map(shown) };
}

const shown = ({ count, label, tag }: TagSuggestion) => ({ tag, label, count });
