/** Says how well a bookmark fits each folder: by what the folder's name means, or by what it holds. */
import type { StackMap } from "../../../shared/bookmarks/index.ts";
import type { FiledDraft } from "../types.ts";
import { meaningFor } from "./categories.ts";
import { buildDraftProfile, type ReadonlyEvidence, scoreProfiles } from "./evidence.ts";
import { buildFolderRecommendationContext } from "./folder-profiles.ts";
import type { FolderCategory, FolderContext, ScoredFolderLocation } from "./types.ts";

/** What a folder holds adds no more than this where its name fits already. */
const MOST_HISTORY_BESIDE_MEANING = 24;

export const inTextOrder = new Intl.Collator().compare;

export interface FolderScoringOptions {
  minimumScore?: number;
  limit?: number;
  /** The folder in which the bookmark is: nobody wants to be sent there. */
  currentFolderId?: number;
  context?: FolderContext | undefined;
  rootLabel?: string;
  draftProfile?: ReadonlyEvidence;
  categories?: readonly FolderCategory[];
}

/** The folders in which a bookmark could belong, the best first. */
export function recommendFolders(
  draft: FiledDraft,
  tree: StackMap = {},
  options: FolderScoringOptions = {},
): ScoredFolderLocation[] {
  const { categories = [], currentFolderId = 0, limit = 3, minimumScore = 30, rootLabel } = options;
  const draftProfile = options.draftProfile ?? buildDraftProfile(draft);
  if (!draftProfile.size) return [];
  const context = options.context ?? buildFolderRecommendationContext(tree, rootLabel);
  const historyScores = context.historyScores(draftProfile);
  const meaningOf = meaningFor(draftProfile, categories);
  const counting = (score: number) => (score >= minimumScore ? score : 0);

  const scored: ScoredFolderLocation[] = [];
  for (const location of context.locations) {
    if (!location.id || location.id === currentFolderId) continue;
    const { direct, semantic } = meaningOf(location.name);
    const semanticScore = scoreProfiles(draftProfile, semantic);
    const bookmarkHistoryScore = historyScores.get(location.id) ?? 0;
    if (semanticScore < minimumScore && bookmarkHistoryScore < minimumScore) continue;
    const directSemanticScore = scoreProfiles(draftProfile, direct);
    const semanticRank = counting(semanticScore);
    scored.push({
      ...location,
      score: semanticRank
        ? semanticScore + Math.min(bookmarkHistoryScore, MOST_HISTORY_BESIDE_MEANING)
        : bookmarkHistoryScore,
      semanticScore,
      directSemanticScore,
      bookmarkHistoryScore,
      semanticRank,
      directSemanticRank: counting(directSemanticScore),
    });
  }
  return scored
    .sort(
      (one, other) =>
        other.score - one.score ||
        other.semanticRank - one.semanticRank ||
        other.bookmarkHistoryScore - one.bookmarkHistoryScore ||
        inTextOrder(one.path, other.path),
    )
    .slice(0, Math.max(0, limit));
}
