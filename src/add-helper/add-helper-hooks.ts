/** What the form for new bookmarks needs from subsystems that may be missing. Without one, its control isn't shown. */
import type { SlidePanel } from "../details/panels/index.ts";
import type { FolderRecommender } from "../suggestions/index.ts";

/** Sets a reminder. With `deferred`, it stores nothing and passes the time to the form. */
export type ReminderPanel = SlidePanel<
  [
    stackId: null,
    options: { deferred: true; onSet(reminder: { remind_at: string; note?: string }): void },
    label: string,
  ]
> & {
  /** Passes on a selected time that hasn't been confirmed yet. */
  settle(): void;
};

/** The index of folders, built in the background, which suggests folders for bookmarks */
export interface FolderIndex {
  /** The user is about to add a bookmark, so an index that is built on demand can start. */
  prepare(): void;
  /** Starts indexing the open account, if that hasn't happened yet. */
  start(): void;
  /**
   * Returns the function for requesting suggestions; undefined if the index has failed. The page then finds folders
   * itself.
   */
  createRequestHandler(): FolderRecommender | undefined;
  /**
   * Calls back when the index is ready, immediately if it already is, and when it has failed. Returns the function that
   * ends this.
   */
  subscribe(listener: () => void): () => void;
}

export interface AddHelperHooks {
  loadReminderPanel?(): Promise<ReminderPanel>;
  /** Rejects if the reminder can't be set. */
  setReminder?(reminder: { stackId: number; remindAt: string; label: string; note: string }): Promise<unknown>;
  folderIndex?: FolderIndex;
}

export const addHelperHooks: AddHelperHooks = {};
