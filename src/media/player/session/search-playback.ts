/** What people search for is what plays. With it come three choices of the account, in place of the play order. */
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

/** What is found now; null while nobody searches. A player in a window of its own follows the search of the others. */
export function mediaSearchResults(compact: boolean): readonly SearchResult[] | null {
  if (isPublicPage()) return null;
  const { search } = account.proc;
  return (compact ? search.externalMediaResults?.() : null) ?? search.mediaResults ?? null;
}

/** These choices while a search decides what plays, else null. */
export function activeSearchPlayback(compact: boolean): SearchPlayback | null {
  if (isPublicPage()) return null;
  const { search } = account.proc;
  const isActive = Boolean(search.mediaResults) || (compact && search.externalMediaSearchActive?.() === true);
  return isActive ? readSearchPlayback() : null;
}
