/** The details of a link: the bookmark form for a stored link, with parts that appear by themselves (`DetailsPart`). */
export { chooseIcon, saveIcon } from "./choose-icon.ts";
export { folderLocations, forgetFolderLocations } from "./folder-locations.ts";
export { LinkDetails } from "./link-details.ts";
export {
  broadcastReminderChange,
  broadcastUrlChanged,
  followActionSettings,
  openLinksInNewTab,
  showRecord,
  viewsOf,
  wantsReminders,
} from "./open-views.ts";
export { type DetailsPart, type DetailsView, detailsParts } from "./types.ts";
