/** `AppState`: the one global state record of a page. Modules reach the open account through it and keep none of it. */
import type { BookmarksState } from "../manager/bookmarks-state.ts";

export interface AppStateRecord {
  /** Empty until the bookmarks namespace has installed its defaults. */
  bookmarks: Partial<BookmarksState>;
  /** The device has a touch screen. */
  touch?: boolean;
}

export const AppState: AppStateRecord = { bookmarks: {} };
