/** Functions that the details need from subsystems above them. If one is missing, its control isn't shown. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import type { ReminderRecord } from "../../server/state/index.ts";
import type { SlidePanel } from "../panels/index.ts";
import type { TagSuggestionOptions } from "./types.ts";

/** The bookmark's data for sharing */
export interface SharedAddress {
  url: string;
  title: string;
}

export interface MediaRowOptions {
  autoplay: boolean;
  isCurrent(): boolean;
  /** The link to play; null for a shortcut, whose link is elsewhere. */
  source: { stack_id: number; value: string } | null;
  /** Saves unsaved text in the details before the player shows other ones. */
  beforeNavigate(): Promise<void>;
}

/** The data of a reminder that was saved in the panel for reminders */
export type SavedReminder = Pick<ReminderRecord, "reminder_id" | "remind_at" | "notification_hash">;

export interface ReminderHooks {
  /** Loads the panel for setting a reminder, one per page. */
  loadDialog(): Promise<SlidePanel<[stackId: number, { onSet(reply: SavedReminder): void }, title: string]>>;
  /** Deletes a reminder on the server and applies the answer's events. Rejects if it still exists. */
  cancelReminder(reminder: ReminderRecord): Promise<unknown>;
  /** Updates the timers for alerts. Call this after changing `remindersByStackId`. */
  scheduleTimers(): void;
}

export interface DetailsHooks {
  reminders?: ReminderHooks;
  /** Loads the panel for sharing, one per page. */
  loadSharePanel?(): Promise<SlidePanel<[SharedAddress]>>;
  /** Fills the row with the player, if it can play the address. */
  mountMediaWidget?(row: HTMLElement, url: string, options: MediaRowOptions): Promise<unknown>;
  /** Creates the buttons for snapshots of a link's web page, at the end of the bar. */
  makeSnapshotButtons?(record: StackRecord, isCurrent: () => boolean): Promise<readonly HTMLElement[]>;
  /** Suggests tags for a link that is being edited. */
  suggestTags?: TagSuggestionOptions["request"];
}

export const detailsHooks: DetailsHooks = {};
