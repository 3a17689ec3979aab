/** `AppState`: the one global state record of a page. Modules reach the open account through it and keep none of it. */
import type { BookmarksState } from "./bookmarks-state.ts";
import type { IncomingItems } from "./incoming-items.ts";

export interface AppStateRecord {
  /** Empty until the bookmarks namespace has installed its defaults. */
  bookmarks: Partial<BookmarksState>;
  /** What every item passes through on its way from the server into the tree. There once the namespace is. */
  security?: IncomingItems;
  /** The device has a touch screen. */
  touch?: boolean;
}

export const AppState: AppStateRecord = { bookmarks: {} };
