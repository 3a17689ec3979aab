/** The internal types of the engine */
import type { FolderCategory as CatalogCategory } from "../catalog/category-lines.ts";
import type { FolderLocation, NewFolderSuggestion } from "../types.ts";
import type { ReadonlyEvidence } from "./evidence.ts";

export type { FolderWildcardAssociation } from "../catalog/wildcards.ts";

/** A topic that a folder could be about */
export interface FolderCategory extends CatalogCategory {
  /**
   * The translated names of its folder, because users name folders in their own language. Pages are only compared with
   * the English words.
   */
  readonly translations?: readonly string[];
}

/** Folders prepared for requests */
export interface FolderContext {
  readonly locations: readonly FolderLocation[];
  /** How well each folder fits a draft, according to its contents and the names of related folders */
  historyScores(draftProfile: ReadonlyEvidence): ReadonlyMap<number, number>;
}

/** An existing folder with its scores for a bookmark */
export interface ScoredFolderLocation extends FolderLocation {
  readonly score: number;
  readonly semanticScore: number;
  readonly directSemanticScore: number;
  /** The score of the folder's contents */
  readonly bookmarkHistoryScore: number;
  /** The score, or 0 if it is too low to count */
  readonly semanticRank: number;
  readonly directSemanticRank: number;
}

/** A name for a new folder with its scores for a bookmark */
export interface ScoredNewFolder extends NewFolderSuggestion {
  readonly aliases: readonly string[];
  readonly score: number;
  readonly matchedWords: readonly string[];
}
