/** Publishing a folder or the whole account, and ways to pass the address on */
export { collectionAddress } from "./collection-address.ts";
export { sharingSettings, startSharing } from "./feature.ts";
export { showShareButton } from "./share-button.ts";
