/** The search over the lists: the `search` group in `BookmarksState.proc`. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import type { OpenStack } from "./stack-menu-types.ts";

export interface SearchResult {
  stack_id: string;
  parent_id: number;
  points: number;
  /** The link's address */
  value: string;
}

export interface SearchOperations {
  openStack: OpenStack;
  /** Cancels the item or folder that is being opened. */
  cancelReveal(): void;
  /** Clears the search field and shows the lists again. */
  closeSearch(options?: { keepFocus?: boolean }): void;
  /** Enters a text into the search field and searches immediately. Resolves with false if there is no text. */
  openQuery(text: string | null): Promise<boolean>;
  /** Searches again because items have changed. The active result stays active. */
  refreshSearch(): void;
  /** Removes a deleted item from the results. */
  removeSearchResult(stackId: number): void;
  /** Null if no search is open. Empty while a search for the typed text is still pending. */
  mediaResults: readonly SearchResult[] | null;
  /** Activates a result and shows its details. */
  showMediaResult(record: StackRecord, autoplay?: boolean): Promise<void>;
  /** Whether another window of the account is searching, for the player in this window */
  externalMediaSearchActive(): boolean;
  externalMediaResults(): readonly SearchResult[] | null;
  /** Opens links to the items with one of the player's tags. Only in the desktop application. */
  openPlayerTagSearch?(): void;
  /** Filters an open list, by default the one with the focus, to items that start with a text. "" shows all items. */
  reduceList(text: string, list?: HTMLElement, keepFocus?: boolean): void;
}
