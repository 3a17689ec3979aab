/**
 * Lets a media player follow searches, also those in another window of the account: what is found is what it plays. Windows
 * tell each other only the text; each looks for itself.
 */
import type { ManagerMediaSearch } from "../../../shared/desktop/index.ts";
import { onDesktopMediaSearch, setDesktopMediaSearch } from "../../desktop/index.ts";
import { account, isPublicPage, type SearchResult } from "../../server/state/index.ts";
import { scoreSearchQuery } from "./search-scores.ts";

/** Says that there are results to play, or none any more. */
export function tellOfMediaResults(): void {
  window.dispatchEvent(new Event("dovenix-media-results-change"));
}

export class MediaSearch {
  /** What another window searches for. */
  #request: ManagerMediaSearch | null = null;
  #results: readonly SearchResult[] | undefined;
  #isStale = false;
  #told: string | null = null;

  constructor(visit: AbortSignal) {
    const unsubscribe = onDesktopMediaSearch((request) => {
      const wasActive = this.isActive;
      this.#request = request;
      this.#results = undefined;
      if (this.isActive !== wasActive) tellOfMediaResults();
    });
    visit.addEventListener("abort", () => {
      unsubscribe();
      setDesktopMediaSearch({ scope: "", query: null });
    });
  }

  /** Whether another window of this account searches. */
  get isActive(): boolean {
    return this.#request?.scope === account.url();
  }

  /** What that window finds; null when it doesn't search. */
  get results(): readonly SearchResult[] | null {
    if (!this.isActive) return null;
    if (!this.#results || this.#isStale) {
      this.#results = scoreSearchQuery(this.#request?.query ?? "", account.stack, this.#results);
      this.#isStale = false;
    }
    return this.#results;
  }

  /** Items have changed: the next look is a new one. */
  expire(): void {
    this.#isStale = true;
  }

  /** Tells the other windows what this one searches for. */
  tell(query: string | null): void {
    if (query === this.#told || isPublicPage()) return;
    this.#told = query;
    setDesktopMediaSearch({ scope: account.url(), query });
  }
}
