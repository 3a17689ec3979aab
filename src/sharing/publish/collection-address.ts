/** The addresses of the public collection whose page is open, as others get them. */
import { COLLECTION_PATH } from "../../../shared/protocol/index.ts";
import { pageOrigin } from "../../core/addresses/index.ts";
import { collectionPage } from "../../lists/index.ts";
import { AppState, type BookmarksState } from "../../server/state/index.ts";

const state = AppState.bookmarks as BookmarksState;

/** Where everybody finds the collection, whatever the page's own address is: that of the desktop application opens nowhere else. */
export function collectionAddress(): string {
  return collectionPage(state.hash);
}

/** The same on the origin of this page, for a frame in it. */
export function ownCollectionAddress(): string {
  return `${pageOrigin}${COLLECTION_PATH}${state.hash}`;
}
