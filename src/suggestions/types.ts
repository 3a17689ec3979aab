/** The types for suggestions: the folders of an account, the bookmark that is being added, a request and its answer */
import type { StackMap } from "../../shared/bookmarks/index.ts";

/** A folder with its names. The root is included with the id 0. */
export interface FolderLocation {
  readonly id: number;
  /** 0 for folders in the root; undefined for the root itself */
  readonly parentId?: number;
  readonly name: string;
  /** The names from the root down, including the root's own */
  readonly path: string;
  /** The name, or the path if several folders have the same name */
  readonly label: string;
  /** The path, made unique if two folders share it */
  readonly displayPath: string;
  /** From the top down, without the root */
  readonly ancestorNames: readonly string[];
}

export type CustomizableDraftField = "title" | "description" | "tags" | "notes";

/** A bookmark that is being created */
export interface FolderRecommendationDraft {
  version: 1;
  /** As typed */
  url: string;
  /** The address was typed without a scheme, which was added. */
  protocolOmitted: boolean;
  title: string;
  description: string;
  tags: string;
  notes: string;
  icon: string;
  keywords: string;
  /** The words of the web page */
  pageWords: string[];
  parentId: number;
  /** New folders to create below that one, outermost first */
  virtualFolderNames: string[];
  /** The name being typed for another new folder */
  newFolderName: string;
  newFolderCategoryId: string;
  /** The user has selected a suggested folder, so no others are needed. */
  folderRecommendationsDismissed: boolean;
  reminder: { remindAt: string; note: string } | null;
  /** The fields that the user has edited, which the data of a web page must not overwrite */
  customizedFields: CustomizableDraftField[];
  /** In milliseconds since 1970 */
  updatedAt: number;
}

/** The bookmark and its location: the draft with the names of the selected folders */
export interface LocatedDraft extends Partial<Omit<FolderRecommendationDraft, "pageWords">> {
  /** For stored bookmarks, a single text */
  pageWords?: readonly string[] | string;
  /** The name of the bookmark's folder; "" for the root */
  parentFolderName?: string;
  /** The folders above it, from the top down, without the root */
  ancestorFolderNames?: readonly string[];
}

/** A request for suggested folders */
export interface FolderRecommendationRequest {
  draft?: LocatedDraft;
  /** The selected existing folder */
  currentFolderId?: number;
  rootLabel?: string;
  /** The maximum number of suggestions of each kind */
  limit?: number;
  /** Only return names for new folders. */
  suppressExistingFolders?: boolean;
  /** The available folders, if there is no recommender that knows them */
  stacksByParent?: StackMap;
  /**
   * Answers this request. undefined means that there is no index any more; it rejects while the index isn't ready. Not
   * sent to the worker, because functions can't be.
   */
  recommender?: FolderRecommender | undefined;
}

export type FolderRecommender = (
  request: FolderRecommendationRequest,
) => Promise<FolderNavigatorRecommendations | null | undefined>;

/** A name for a new folder */
export interface NewFolderSuggestion {
  /** The id of its topic, or of the suggestion itself if the name was created from a word of the bookmark */
  id: string;
  /** In English */
  label: string;
  wildcard?: boolean;
  /** For creating the name in another language: the word replaces "$1" in the template. */
  wildcardId?: string;
  templateIndex?: number;
  capture?: string;
}

export interface FolderNavigatorRecommendations {
  /** Best match first */
  existingFolders?: readonly Pick<FolderLocation, "id">[];
  newFolders?: readonly NewFolderSuggestion[];
  /** Whether the names for new folders were available */
  catalogAvailable?: boolean;
}

/** The names of new folders in one language */
export interface FolderSuggestionTranslations {
  /** By the topic's id */
  readonly categories: Readonly<Record<string, string>>;
  /** By the wildcard's id. A word of the bookmark replaces "$1". */
  readonly wildcards: Readonly<Record<string, readonly string[]>>;
}
