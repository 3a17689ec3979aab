/** What the folder navigator offers to the forms and panels that hold one. */
import type { FolderLocation, FolderRecommendationRequest } from "../../suggestions/index.ts";

/** The element's name, and its class. */
export const FOLDER_NAVIGATOR = "dovenix-folder-navigator";

/** What the navigator reads of a folder. */
export type NavigatorLocation = Pick<FolderLocation, "id" | "name"> &
  Partial<Pick<FolderLocation, "parentId" | "label">>;

export interface FolderNavigatorConfig {
  /**
   * The folders to choose from. A tree that has changed is a new list: what the navigator makes of a list is kept for as long as
   * that lives.
   */
  locations?: readonly NavigatorLocation[];
  /** What the root is called; "Home" unless given. */
  rootLabel?: string;
  /** The root, unless the folder is among the locations. */
  selectedFolderId?: number | string;
  /** Names that are typed find folders, and never make new ones. */
  existingOnly?: boolean;
  /** With `existingOnly`: the field stands above the path instead of at its end. */
  searchAbovePath?: boolean;
  /** Asks for suggestions. */
  recommendation?: FolderRecommendationRequest | null;
  /** Folders that are yet to be made below the chosen one, the outermost first. */
  virtualFolderNames?: readonly string[];
  /** What stands in the field. */
  newFolderName?: string;
}

/** What is chosen. The navigator makes no folders: whoever saves makes the new ones below `parentId`, each in the one before. */
export interface FolderNavigatorSelection {
  kind: "existing" | "new";
  /** The chosen existing folder; 0 is the root. */
  parentId: number;
  /** The same, or null while there are new folders. */
  folderId: number | null;
  /** Those that people have finished naming, the outermost first. */
  virtualFolderNames: string[];
  /** Those and the one whose name is in the field. */
  newFolderNames: string[];
  /** The name in the field, "" for none. */
  newFolderName: string;
  /** All names from the root down, with " / " between them. */
  path: string;
}

/** The detail of "dovenix-folder-change". */
export interface FolderChange extends FolderNavigatorSelection {
  /** A suggested folder was taken. Missing where no existing folder was chosen. */
  recommendedPathSelected?: boolean;
}

/** "idle" before the first question, "none" without one; "fallback" where there were folders but no names to suggest. */
export type SuggestionStatus = "idle" | "none" | "loading" | "ready" | "fallback" | "unavailable" | "error";

/** The detail of "dovenix-folder-suggestions". */
export interface FolderSuggestions {
  status: SuggestionStatus;
  recommendedFolderIds: number[];
  suggestedNames: string[];
}

/** The events of the element; all of them bubble. */
export interface FolderNavigatorEvents {
  /** Another folder was chosen, or the new ones have changed. */
  "dovenix-folder-change": CustomEvent<FolderChange>;
  /** Somebody types in the field. */
  "dovenix-folder-input": CustomEvent<FolderNavigatorSelection>;
  /** Suggestions have come. */
  "dovenix-folder-suggestions": CustomEvent<FolderSuggestions>;
}

declare global {
  interface HTMLElementEventMap extends FolderNavigatorEvents {}
}

/** What whoever holds a navigator can do with it. */
export interface FolderNavigatorOperations {
  /** The chosen existing folder. Another one can be set; one that isn't among the locations changes nothing. Fires no event. */
  selectedFolderId: number;
  /** Complete and up to date once `settle` was called. */
  readonly folderSelection: FolderNavigatorSelection;
  /** Begins anew with other folders, another choice, another question. Fires no event. */
  configure(config: FolderNavigatorConfig): this;
  /**
   * The tree has changed: takes the new folders and leaves the choice and whatever somebody is doing alone. Where the chosen
   * folder is gone, the nearest one above it takes its place, and the change is told.
   */
  updateLocations(locations: readonly NavigatorLocation[]): void;
  /** Asks another question. What is shown stays until the answer. */
  setRecommendationOptions(request?: FolderRecommendationRequest | null): void;
  /**
   * Ends what is still under way, a folder that is being taken, one that is being removed, a name that is being changed, with the
   * events that belong to it. Whoever saves, moves a bookmark or closes calls it first, in the very event that asks for it.
   */
  settle(): void;
}
