/**
 * Whether the lists stay in view while the page scrolls: a setting of the account, or on a public collection a choice that
 * its visitor's device keeps for each collection.
 */

import { keepDeviceChoice, pathInKeys, readDeviceChoice } from "../core/preferences/index.ts";
import type { BookmarksState } from "../server/state/index.ts";

/** Choices of this page's life, by storage key; they also hold where nothing can be stored. */
const choices = new Map<string, boolean>();

export const stickyStacks = {
  /** Whether lists are sticky now. Public collections begin with it. */
  enabled({ layout, settings }: Pick<BookmarksState, "layout" | "settings">): boolean {
    if (layout !== "public") return Number(settings.ui?.["sticky_toggle"]) === 1;
    const key = storageKey();
    const known = choices.get(key);
    if (known !== undefined) return known;
    const stored = readDeviceChoice(key) !== "0";
    choices.set(key, stored);
    return stored;
  },

  /** Keeps the visitor's choice for the public collection that is open. */
  setPublic(flag: boolean | number): void {
    const key = storageKey();
    choices.set(key, Boolean(flag));
    keepDeviceChoice(key, flag ? "1" : "0");
  },
};

function storageKey(): string {
  return `dovenix_public_sticky_stacks_${pathInKeys() || "/"}`;
}
