/**
 * Whether the lists stay in view while the page scrolls. Accounts have a setting for this. For public collections, the
 * visitor's device stores it for each collection.
 */
import { readDeviceChoice, storageKeyPath, storeDeviceChoice } from "../core/preferences/index.ts";
import type { BookmarksState } from "../server/state/index.ts";

/** Choices made on this page, by storage key. They apply even if the device can't store them. */
const choices = new Map<string, boolean>();

export const stickyStacks = {
  /** Whether lists are sticky at the moment. In public collections, they are by default. */
  enabled({ layout, settings }: Pick<BookmarksState, "layout" | "settings">): boolean {
    if (layout !== "public") return Number(settings.ui?.["sticky_toggle"]) === 1;
    const key = storageKey();
    const known = choices.get(key);
    if (known !== undefined) return known;
    const stored = readDeviceChoice(key) !== "0";
    choices.set(key, stored);
    return stored;
  },

  /** Stores the visitor's choice for the open public collection. */
  setPublic(flag: boolean | number): void {
    const key = storageKey();
    choices.set(key, Boolean(flag));
    storeDeviceChoice(key, flag ? "1" : "0");
  },
};

function storageKey(): string {
  return `dovenix_public_sticky_stacks_${storageKeyPath() || "/"}`;
}
