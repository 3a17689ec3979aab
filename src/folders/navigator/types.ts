/** The interface of the folder navigator for forms and panels */
import type { FolderLocation, FolderRecommendationRequest } from "../../suggestions/index.ts";

/** The element's name and class */
export const FOLDER_NAVIGATOR = "dovenix-folder-navigator";

/** The properties of a folder that the navigator uses */
export type NavigatorLocation = Pick<FolderLocation, "id" | "name"> &
  Partial<Pick<FolderLocation, "parentId" | "label">>;

export interface FolderNavigatorConfig {
  /** The available folders. Pass a new array when the tree has changed, because derived data is cached per array. */
  locations?: readonly NavigatorLocation[];
  /** The name of the root; "Home" by default */
  rootLabel?: string;
  /** The root if the folder isn't among the locations */
  selectedFolderId?: number | string;
  /** Typed names only find folders and never create new ones. */
  existingOnly?: boolean;
  /** With `existingOnly`: puts the field above the path instead of at its end. */
  searchAbovePath?: boolean;
  /** Requests suggestions. */
  recommendation?: FolderRecommendationRequest | null;
  /** New folders to be created below the selected one, outermost first */
  virtualFolderNames?: readonly string[];
  /** The text in the field */
  newFolderName?: string;
}

/**
 * The current choice. The navigator doesn't create folders: the code that saves the bookmark creates the new ones, each
 * inside the previous one, starting in `parentId`.
 */
export interface FolderNavigatorSelection {
  kind: "existing" | "new";
  /** The selected existing folder; 0 is the root. */
  parentId: number;
  /** The same, or null if there are new folders */
  folderId: number | null;
  /** The names of completed new folders, outermost first */
  virtualFolderNames: string[];
  /** The same, including the name in the field */
  newFolderNames: string[];
  /** The name in the field, or "" */
  newFolderName: string;
  /** All names from the root down, separated by " / " */
  path: string;
}

/** The detail of "dovenix-folder-change" */
export interface FolderChange extends FolderNavigatorSelection {
  /** Whether a suggested folder was selected. Missing if no existing folder was selected. */
  recommendedPathSelected?: boolean;
}

/** "idle": before the first request. "none": no request. "fallback": suggested folders, but no names. */
export type SuggestionStatus = "idle" | "none" | "loading" | "ready" | "fallback" | "unavailable" | "error";

/** The detail of "dovenix-folder-suggestions" */
export interface FolderSuggestions {
  status: SuggestionStatus;
  recommendedFolderIds: number[];
  suggestedNames: string[];
}

/** The events of the element. All of them bubble. */
export interface FolderNavigatorEvents {
  /** Another folder was selected, or the new ones have changed. */
  "dovenix-folder-change": CustomEvent<FolderChange>;
  /** The user is typing in the field. */
  "dovenix-folder-input": CustomEvent<FolderNavigatorSelection>;
  /** Suggestions have arrived. */
  "dovenix-folder-suggestions": CustomEvent<FolderSuggestions>;
}

declare global {
  interface HTMLElementEventMap extends FolderNavigatorEvents {}
}

/** The operations of a navigator */
export interface FolderNavigatorOperations {
  /** The selected existing folder. Setting an unknown id does nothing. Dispatches no event. */
  selectedFolderId: number;
  /** Complete and up to date after `settle` was called */
  readonly folderSelection: FolderNavigatorSelection;
  /** Starts again with other folders, another selection and another request. Dispatches no event. */
  configure(config: FolderNavigatorConfig): this;
  /**
   * Adopts the folders of a changed tree, and keeps the selection and unfinished input. If the selected folder was
   * deleted, selects the nearest remaining ancestor and dispatches the change.
   */
  updateLocations(locations: readonly NavigatorLocation[]): void;
  /** Changes the recommendation request. The current suggestions stay until the answer arrives. */
  setRecommendationOptions(request?: FolderRecommendationRequest | null): void;
  /**
   * Completes everything that is still under way, such as choosing, removing or renaming a folder, with its events.
   * Call this before saving, moving or closing, in the same event handler.
   */
  settle(): void;
}
