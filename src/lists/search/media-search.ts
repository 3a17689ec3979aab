/**
 * Lets the media player play search results, including those of another window of the account. Windows only exchange
 * the search text, and each searches by itself.
 */
import type { ManagerMediaSearch } from "../../../shared/desktop/index.ts";
import { onDesktopMediaSearch, setDesktopMediaSearch } from "../../desktop/index.ts";
import { account, isPublicPage, type SearchResult } from "../../server/state/index.ts";
import { scoreSearchQuery } from "./search-scores.ts";

/** Announces that there are results to play, or that there no longer are any. */
export function announceMediaResults(): void {
  window.dispatchEvent(new Event("dovenix-media-results-change"));
}

export class MediaSearch {
  /** The search of another window */
  #request: ManagerMediaSearch | null = null;
  #results: readonly SearchResult[] | undefined;
  #isStale = false;
  #told: string | null = null;

  constructor(visit: AbortSignal) {
    const unsubscribe = onDesktopMediaSearch((request) => {
      const wasActive = this.isActive;
      this.#request = request;
      this.#results = undefined;
      if (this.isActive !== wasActive) announceMediaResults();
    });
    visit.addEventListener("abort", () => {
      unsubscribe();
      setDesktopMediaSearch({ scope: "", query: null });
    });
  }

  /** Whether another window of this account is searching */
  get isActive(): boolean {
    return this.#request?.scope === account.url();
  }

  /** The results of that window's search; null if there is none */
  get results(): readonly SearchResult[] | null {
    if (!this.isActive) return null;
    if (!this.#results || this.#isStale) {
      this.#results = scoreSearchQuery(this.#request?.query ?? "", account.stack, this.#results);
      this.#isStale = false;
    }
    return this.#results;
  }

  /** Call this when items have changed: the next access searches again. */
  expire(): void {
    this.#isStale = true;
  }

  /** Tells other windows the search text of this one. */
  tell(query: string | null): void {
    if (query === this.#told || isPublicPage()) return;
    this.#told = query;
    setDesktopMediaSearch({ scope: account.url(), query });
  }
}
