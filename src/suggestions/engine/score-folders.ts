/** Calculates how well a bookmark fits each folder, from the meaning of the folder's name or from its contents. */
import type { StackMap } from "../../../shared/bookmarks/index.ts";
import type { FolderLocation, LocatedDraft } from "../types.ts";
import { meaningFor } from "./categories.ts";
import { buildDraftProfile, type ReadonlyEvidence, scoreProfiles } from "./evidence.ts";
import { buildFolderRecommendationContext } from "./folder-profiles.ts";
import type { FolderCategory, FolderContext, ScoredFolderLocation } from "./types.ts";

/** The maximum that a folder's contents add if its name already matches */
const MAX_HISTORY_BESIDE_MEANING = 24;

export const inTextOrder = new Intl.Collator().compare;

export interface FolderScoringOptions {
  minimumScore?: number;
  limit?: number;
  /** The current folder of the bookmark, which isn't suggested */
  currentFolderId?: number;
  context?: FolderContext | undefined;
  rootLabel?: string;
  draftProfile?: ReadonlyEvidence;
  categories?: readonly FolderCategory[];
}

/** A matching folder with its scores */
export interface FolderScore {
  readonly location: FolderLocation;
  readonly score: number;
  readonly semanticScore: number;
  readonly directSemanticScore: number;
  readonly bookmarkHistoryScore: number;
  readonly semanticRank: number;
  readonly directSemanticRank: number;
}

export const withScore = ({ location, ...scores }: FolderScore): ScoredFolderLocation => ({ ...location, ...scores });

/**
 * All folders that a bookmark could belong to, unsorted. Nothing is copied here, because large accounts have thousands.
 */
export function scoreFolders(
  draftProfile: ReadonlyEvidence,
  context: FolderContext,
  { categories = [], currentFolderId = 0, minimumScore = 30 }: FolderScoringOptions,
): FolderScore[] {
  if (!draftProfile.size) return [];
  const historyScores = context.historyScores(draftProfile);
  const meaningOf = meaningFor(draftProfile, categories);
  const counting = (score: number) => (score >= minimumScore ? score : 0);
  const found: FolderScore[] = [];
  for (const location of context.locations) {
    if (!location.id || location.id === currentFolderId) continue;
    const { direct, semantic } = meaningOf(location.name);
    const semanticScore = scoreProfiles(draftProfile, semantic);
    const bookmarkHistoryScore = historyScores.get(location.id) ?? 0;
    if (semanticScore < minimumScore && bookmarkHistoryScore < minimumScore) continue;
    const directSemanticScore = scoreProfiles(draftProfile, direct);
    const semanticRank = counting(semanticScore);
    found.push({
      location,
      score: semanticRank
        ? semanticScore + Math.min(bookmarkHistoryScore, MAX_HISTORY_BESIDE_MEANING)
        : bookmarkHistoryScore,
      semanticScore,
      directSemanticScore,
      bookmarkHistoryScore,
      semanticRank,
      directSemanticRank: counting(directSemanticScore),
    });
  }
  return found;
}

/**
 * The folders in which a bookmark could belong, the best first. The folder navigator uses another order: `inOrderOfUse`
 * in `recommendations.ts`.
 */
export function recommendFolders(
  draft: LocatedDraft,
  tree: StackMap = {},
  options: FolderScoringOptions = {},
): ScoredFolderLocation[] {
  const { context = buildFolderRecommendationContext(tree, options.rootLabel), limit = 3 } = options;
  return scoreFolders(options.draftProfile ?? buildDraftProfile(draft), context, options)
    .sort(
      (one, other) =>
        other.score - one.score ||
        other.semanticRank - one.semanticRank ||
        other.bookmarkHistoryScore - one.bookmarkHistoryScore ||
        inTextOrder(one.location.path, other.location.path),
    )
    .slice(0, Math.max(0, limit))
    .map(withScore);
}
