/** How often the account's bookmarks have each tag, and its spellings */
import type { SavedTag } from "../engine/tag-suggestions.ts";

export class TagStatistics {
  /** By the tag in lower case: its spellings, each with the number of bookmarks */
  readonly #spellings = new Map<string, Map<string, number>>();

  /** Counts the tags of one bookmark; with -1, subtracts them. */
  count(tags: readonly string[], change: 1 | -1 = 1): void {
    for (const tag of tags) {
      const key = tag.toLocaleLowerCase();
      const spellings = this.#spellings.get(key) ?? new Map<string, number>();
      const uses = (spellings.get(tag) ?? 0) + change;
      if (uses > 0) spellings.set(tag, uses);
      else spellings.delete(tag);
      if (spellings.size) this.#spellings.set(key, spellings);
      else this.#spellings.delete(key);
    }
  }

  /** Each tag in its most common spelling */
  saved(): SavedTag[] {
    return [...this.#spellings.values()].map((spellings) => {
      let label = "";
      let most = 0;
      let count = 0;
      for (const [spelling, uses] of spellings) {
        count += uses;
        if (uses <= most) continue;
        label = spelling;
        most = uses;
      }
      return { label, count };
    });
  }
}
