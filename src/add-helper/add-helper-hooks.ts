/** What the form for new bookmarks takes from subsystems that may be missing. Without one its control isn't there. */
import type { SlidePanel } from "../details/panels/index.ts";
import type { FolderRecommender } from "../suggestions/index.ts";

/** Chooses a time. With `deferred` it stores nothing, but tells the form. */
export type ReminderPanel = SlidePanel<
  [
    stackId: null,
    options: { deferred: true; onSet(reminder: { remind_at: string; note?: string }): void },
    label: string,
  ]
> & {
  /** Tells what somebody has chosen and not set yet. */
  settle(): void;
};

/** Knows the folders in the background, and where bookmarks belong. */
export interface FolderIndex {
  /** Somebody is about to add: an index that learns only for questions may begin. */
  prepare(): void;
  /** Begins with the open account, unless that has happened. */
  start(): void;
  /** Answers questions. Nothing once the index has failed: then the page finds folders by itself. */
  createRequestHandler(): FolderRecommender | undefined;
  /** Tells when the index is ready, at once if it is, and when it has failed. Returns what ends that. */
  subscribe(listener: () => void): () => void;
}

export interface AddHelperHooks {
  loadReminderPanel?(): Promise<ReminderPanel>;
  /** Rejects when the reminder isn't set. */
  setReminder?(reminder: { stackId: number; remindAt: string; label: string; note: string }): Promise<unknown>;
  folderIndex?: FolderIndex;
}

export const addHelperHooks: AddHelperHooks = {};
