/** Suggests tags for a bookmark: those of the account, best match first, and ids of topics. */
import type { LocatedDraft } from "../types.ts";
import { buildCategoryIndex, type CategoryIndex, knownCategories, meaningFor } from "./categories.ts";
import { buildDraftProfile, buildFolderNameProfile, mergeEvidenceProfile, scoreProfiles } from "./evidence.ts";
import { curateFolderCategories } from "./new-folders.ts";
import { inTextOrder } from "./score-folders.ts";
import type { FolderCategory } from "./types.ts";

/** A tag of the account in its most common spelling, and the number of bookmarks with it */
export interface SavedTag {
  readonly label: string;
  readonly count: number;
}

export interface TagSuggestion {
  /** The text to add to the field */
  readonly tag: string;
  /**
   * The text to display. For a topic it differs from `tag`, which is the topic's id.
   */
  readonly label: string;
  readonly source: "saved" | "category";
  /**
   * The number of bookmarks with this tag; 0 for a topic
   */
  readonly count: number;
  readonly score: number;
}

export interface TagSuggestions {
  readonly savedTags: readonly TagSuggestion[];
  readonly suggestedTags: readonly TagSuggestion[];
}

export interface TagOptions {
  savedLimit?: number;
  suggestedLimit?: number;
  /** Tags that the bookmark already has */
  enteredTags?: readonly string[];
}

/**
 * Tags are compared without outer spaces and case, so " Recipes" and "recipes" are the same tag.
 */
const keyOf = (tag: string) => tag.trim().toLocaleLowerCase();

/**
 * A missing limit gives the usual one. Negative values and those that aren't numbers give 0, so
 * `slice` never counts from the end of the list.
 */
function soundLimit(value: unknown, usual: number): number {
  return Math.max(0, value === undefined ? usual : Number(value) || 0);
}

/** Returns all tags of the account, even those that don't match. */
export function recommendTags(
  draft: LocatedDraft,
  savedTags: readonly SavedTag[] = [],
  categories: readonly FolderCategory[] = [],
  categoryIndex: CategoryIndex = buildCategoryIndex(categories),
  options: TagOptions = {},
): TagSuggestions {
  const suggestedLimit = soundLimit(options.suggestedLimit, 12);
  const draftProfile = buildDraftProfile(draft);
  const entered = new Set((options.enteredTags ?? []).map(keyOf).filter(Boolean));
  const meaningOf = meaningFor(draftProfile, categories);

  // Tags with the score 0 stay in the list. They come last, ordered by how often they are used.
  const saved = savedTags
    .filter(({ label }) => label.trim() && !entered.has(keyOf(label)))
    .map(({ count, label }): TagSuggestion => {
      const tag = label.trim();
      // A tag is treated like a folder name: its own words count, and so does the meaning that the
      // catalog gives them.
      const profile = mergeEvidenceProfile(buildFolderNameProfile(tag), meaningOf(tag).semantic);
      return { tag, label: tag, source: "saved", count, score: scoreProfiles(draftProfile, profile) };
    })
    .sort((one, other) => other.score - one.score || other.count - one.count || inTextOrder(one.label, other.label))
    .slice(0, soundLimit(options.savedLimit, 100));

  // Built from the whole list rather than from `saved`, so a topic isn't offered as new when its
  // tag was merely cut off by the limit or already entered.
  const own = new Set(savedTags.map(({ label }) => keyOf(label)));
  // More candidates than needed, because the filter below removes some and the final score may
  // order them differently. A limit of 12 gives 36 candidates, a limit of 2 gives 12.
  const candidateLimit = Math.max(3 * suggestedLimit, 12);
  const profiles = new Map(knownCategories(categories).map(({ category, profile }) => [category, profile]));
  // The id is what would be added to the field, so it is compared with the account's tags. For
  // entered tags, the label is compared too.
  const suggested = curateFolderCategories(draft, categories, categoryIndex, { draftProfile, candidateLimit })
    .filter(({ id, label }) => !entered.has(keyOf(id)) && !entered.has(keyOf(label)) && !own.has(keyOf(id)))
    .map((category): TagSuggestion => {
      // This replaces the order of the candidates, which came from a few strong keys, by a
      // comparison with the full profile.
      const score = scoreProfiles(draftProfile, profiles.get(category));
      return { tag: category.id, label: category.label, source: "category", count: 0, score };
    })
    .sort((one, other) => other.score - one.score || inTextOrder(one.label, other.label))
    .slice(0, suggestedLimit);
  return { savedTags: saved, suggestedTags: suggested };
}
