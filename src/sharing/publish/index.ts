/** Publishing: the share box of folders and of the whole account, and ways to hand addresses on. */
export { collectionAddress } from "./collection-address.ts";
export { sharingSettings, startSharing } from "./feature.ts";
export { showShareButton } from "./share-button.ts";
