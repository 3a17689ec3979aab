/** The folder navigator: the element in which people choose a folder or name new ones. */
export {
  FOLDER_NAVIGATOR,
  type FolderChange,
  type FolderNavigatorConfig,
  type FolderNavigatorEvents,
  type FolderNavigatorOperations,
  type FolderNavigatorSelection,
  type FolderSuggestions,
  type NavigatorLocation,
  type SuggestionStatus,
} from "./types.ts";
