/**
 * While a search is active, its results are played. Three separate settings of the account then replace the play order.
 */
import { account, isOn, isPublicPage, type SearchResult, settingValue } from "../../../server/state/index.ts";
import type { SearchPlayback } from "../../types/index.ts";

export const SEARCH_SETTINGS = {
  continuous: "mediaSearchContinue",
  shuffle: "mediaSearchShuffle",
  loop: "mediaSearchLoop",
} as const satisfies Record<keyof SearchPlayback, string>;

export function readSearchPlayback(): SearchPlayback {
  const read = (option: keyof SearchPlayback) => isOn(settingValue(SEARCH_SETTINGS[option]));
  return { continuous: read("continuous"), shuffle: read("shuffle"), loop: read("loop") };
}

/**
 * The current search results; null if there is no search. A player in its own window uses the search of the other
 * windows.
 */
export function mediaSearchResults(compact: boolean): readonly SearchResult[] | null {
  if (isPublicPage()) return null;
  const { search } = account.proc;
  return (compact ? search.externalMediaResults?.() : null) ?? search.mediaResults ?? null;
}

/** The three settings while a search determines what is played, otherwise null */
export function activeSearchPlayback(compact: boolean): SearchPlayback | null {
  if (isPublicPage()) return null;
  const { search } = account.proc;
  const isActive = Boolean(search.mediaResults) || (compact && search.externalMediaSearchActive?.() === true);
  return isActive ? readSearchPlayback() : null;
}
