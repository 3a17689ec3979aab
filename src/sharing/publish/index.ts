/** Publishing: the share box of folders and of the whole account, and ways to hand addresses on. */
export { collectionModePage } from "./collection-mode-page.ts";
export { startSharing } from "./feature.ts";
export { showShareButton } from "./share-button.ts";
