/** The choice of an existing folder, with a preview of its first links */
export {
  createFolderLocationSelector,
  type FolderLocationSelector,
  type FolderLocationSelectorOptions,
} from "./location-selector.ts";
