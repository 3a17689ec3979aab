/** What suggestions are about: the folders of an account, the bookmark that is being filed, a question and its answer. */
import type { StackMap } from "../../shared/bookmarks/index.ts";

/** A folder as it is found and named. The root is one of them, with the id 0. */
export interface FolderLocation {
  readonly id: number;
  /** 0 for what lies in the root; the root has none. */
  readonly parentId?: number;
  readonly name: string;
  /** The names from the root down, with the root's own. */
  readonly path: string;
  /** The name, or the way there where several folders have that name. */
  readonly label: string;
  /** The path, made unmistakable where two folders share it. */
  readonly displayPath: string;
  /** From the top down, without the root. */
  readonly ancestorNames: readonly string[];
}

export type CustomizableDraftField = "title" | "description" | "tags" | "notes";

/** A bookmark that somebody is still writing. */
export interface FolderRecommendationDraft {
  version: 1;
  /** As typed. */
  url: string;
  /** The address was typed without a scheme, and one was added. */
  protocolOmitted: boolean;
  title: string;
  description: string;
  tags: string;
  notes: string;
  icon: string;
  keywords: string;
  /** The words of the page behind the address. */
  pageWords: string[];
  parentId: number;
  /** Folders to be made below that one, the outermost first. */
  virtualFolderNames: string[];
  /** The name that is being typed for one more. */
  newFolderName: string;
  newFolderCategoryId: string;
  /** Somebody has taken a suggested folder: no others are wanted. */
  folderRecommendationsDismissed: boolean;
  reminder: { remindAt: string; note: string } | null;
  /** What people have written themselves, and no page may overwrite. */
  customizedFields: CustomizableDraftField[];
  /** In milliseconds since 1970. */
  updatedAt: number;
}

/** What is being filed, and where: the draft with the names of the place that is chosen at the moment. */
export interface FiledDraft extends Partial<Omit<FolderRecommendationDraft, "pageWords">> {
  /** Of a stored bookmark they are one text. */
  pageWords?: readonly string[] | string;
  /** The folder that would hold the bookmark; "" for the root. */
  parentFolderName?: string;
  /** Those above it, from the top down, without the root. */
  ancestorFolderNames?: readonly string[];
}

/** Asks where a bookmark belongs. */
export interface FolderRecommendationRequest {
  draft?: FiledDraft;
  /** The existing folder that is chosen now. */
  currentFolderId?: number;
  rootLabel?: string;
  /** How many suggestions of each kind at most. */
  limit?: number;
  /** Names for new folders alone. */
  suppressExistingFolders?: boolean;
  /** The folders to choose from, where no recommender knows them. */
  stacksByParent?: StackMap;
  /**
   * Answers this request. Nothing means that there is nobody to answer any more; it rejects while it can't answer yet. It never
   * leaves the page with the request: a function can't be sent to a worker.
   */
  recommender?: FolderRecommender | undefined;
}

export type FolderRecommender = (
  request: FolderRecommendationRequest,
) => Promise<FolderNavigatorRecommendations | null | undefined>;

/** A name that a new folder could have. */
export interface NewFolderSuggestion {
  /** Of its category, or of the suggestion itself where a word of the bookmark makes its name. */
  id: string;
  /** In English. */
  label: string;
  wildcard?: boolean;
  /** With these the name is made in another language: the template's "$1" stands for the word. */
  wildcardId?: string;
  templateIndex?: number;
  capture?: string;
}

export interface FolderNavigatorRecommendations {
  /** The best first. */
  existingFolders?: readonly Pick<FolderLocation, "id">[];
  newFolders?: readonly NewFolderSuggestion[];
  /** Whether there were any names to choose from. */
  catalogAvailable?: boolean;
}

/** The names of new folders in one language. */
export interface FolderSuggestionTranslations {
  /** By the category's id. */
  readonly categories: Readonly<Record<string, string>>;
  /** By the wildcard's id; "$1" stands for a word of the bookmark. */
  readonly wildcards: Readonly<Record<string, readonly string[]>>;
}
