/** The addresses of the open public collection, as others can use them */
import { COLLECTION_PATH } from "../../../shared/protocol/index.ts";
import { pageOrigin } from "../../core/addresses/index.ts";
import { collectionPageAddress } from "../../lists/index.ts";
import { account } from "../../server/state/index.ts";

/**
 * The address under which everyone can open the collection. That of the desktop application's page wouldn't work
 * elsewhere.
 */
export function collectionAddress(): string {
  return collectionPageAddress(account.hash);
}

/** The same on this page's origin, for a frame in it */
export function ownCollectionAddress(): string {
  return `${pageOrigin}${COLLECTION_PATH}${account.hash}`;
}
