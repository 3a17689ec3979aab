/** The search over the lists as others see it: the `search` namespace of `BookmarksState.proc`. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import type { OpenStack } from "./stack-menu-types.ts";

export interface SearchResult {
  stack_id: string;
  parent_id: number;
  points: number;
  /** The link's address. */
  value: string;
}

export interface SearchOperations {
  openStack: OpenStack;
  /** Ends the opening that is under way. */
  cancelReveal(): void;
  /** Empties the search field, and shows the lists again. */
  closeSearch(options?: { keepFocus?: boolean }): void;
  /** Puts a text into the search field and searches at once. False when there is none. */
  openQuery(text: string | null): Promise<boolean>;
  /** Searches again, because items have changed. What is active stays so. */
  refreshSearch(): void;
  /** Takes an item that is gone out of the results. */
  removeSearchResult(stackId: number): void;
  /** Null while nobody searches; empty also while a typed text waits for its run. */
  mediaResults: readonly SearchResult[] | null;
  /** Makes a result the active one and shows its details. */
  showMediaResult(record: StackRecord, autoplay?: boolean): Promise<void>;
  /** Whether another window of the account searches, for the player that is here. */
  externalMediaSearchActive(): boolean;
  externalMediaResults(): readonly SearchResult[] | null;
  /** Follows links to the items with one of the player's tags. Only in the desktop application. */
  openPlayerTagSearch?(): void;
  /** Shows of an open list only what begins with a text, by default of the list with the focus; with "" all of it. */
  reduceList(text: string, list?: HTMLElement, keepFocus?: boolean): void;
}
