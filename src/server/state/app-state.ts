/**
 * `AppState`, the only global state of a page. Modules access the open account through it and don't store parts of it.
 */
import type { BookmarksState } from "./bookmarks-state.ts";
import type { IncomingItems } from "./incoming-items.ts";

export interface AppStateRecord {
  /** Empty until `installBookmarks` has set the defaults */
  bookmarks: Partial<BookmarksState>;
  /** Converts and decrypts items from the server before they are added to the tree. Set together with `bookmarks`. */
  security?: IncomingItems;
  /** Whether the device has a touch screen */
  touch?: boolean;
}

export const AppState: AppStateRecord = { bookmarks: {} };
