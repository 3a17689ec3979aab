/** What the engine takes and gives beyond what its askers see. */
import type { FolderCategory as CatalogCategory } from "../catalog/category-lines.ts";
import type { FolderLocation, NewFolderSuggestion } from "../types.ts";
import type { ReadonlyEvidence } from "./evidence.ts";

export type { FolderWildcardAssociation } from "../catalog/wildcards.ts";

/** A topic that a folder could be about. */
export interface FolderCategory extends CatalogCategory {
  /** The folder's name in other languages: by these, too, people name folders. Pages are compared with the English words alone. */
  readonly translations?: readonly string[];
}

/** Folders prepared for questions. */
export interface FolderContext {
  readonly locations: readonly FolderLocation[];
  /** How well each folder fits a draft, by what it holds and by the names around it. */
  historyScores(draftProfile: ReadonlyEvidence): ReadonlyMap<number, number>;
}

/** An existing folder, and how well a bookmark fits it. */
export interface ScoredFolderLocation extends FolderLocation {
  readonly score: number;
  readonly semanticScore: number;
  readonly directSemanticScore: number;
  /** By what the folder holds. */
  readonly bookmarkHistoryScore: number;
  /** The score, or 0 where it is too low to count. */
  readonly semanticRank: number;
  readonly directSemanticRank: number;
}

/** A name for a new folder, and how well a bookmark fits it. */
export interface ScoredNewFolder extends NewFolderSuggestion {
  readonly aliases: readonly string[];
  readonly score: number;
  readonly matchedWords: readonly string[];
}
