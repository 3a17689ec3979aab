/** What the details ask of subsystems that lie above them. What is missing isn't there, and its control isn't either. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import type { ReminderRecord } from "../../server/state/index.ts";
import type { SlidePanel } from "../panels/index.ts";
import type { TagSuggestionOptions } from "./types.ts";

/** What is shared of a bookmark. */
export interface SharedAddress {
  url: string;
  title: string;
}

export interface MediaRowOptions {
  autoplay: boolean;
  isCurrent(): boolean;
  /** The link that is played; null for a shortcut, whose link lies elsewhere. */
  source: { stack_id: number; value: string } | null;
  /** Saves what is written in the details, before the player shows others. */
  beforeNavigate(): Promise<void>;
}

/** What the panel for reminders answers once one is saved. */
export type SavedReminder = Pick<ReminderRecord, "reminder_id" | "remind_at" | "notification_hash">;

export interface ReminderHooks {
  /** Loads the panel in which people choose when to be reminded, one for the page. */
  loadDialog(): Promise<SlidePanel<[stackId: number, { onSet(reply: SavedReminder): void }, title: string]>>;
  /** Ends a reminder on the server, and hands over the answer's events. Rejects when it still stands. */
  cancelReminder(reminder: ReminderRecord): Promise<unknown>;
  /** Arms the alerts anew, after `remindersByStackId`. */
  scheduleTimers(): void;
}

export interface DetailsHooks {
  reminders?: ReminderHooks;
  /** Loads the panel for sharing, one for the page. */
  loadSharePanel?(): Promise<SlidePanel<[SharedAddress]>>;
  /** Fills the row of the player, if it can play the address. */
  mountMediaWidget?(row: HTMLElement, url: string, options: MediaRowOptions): Promise<unknown>;
  /** Makes the buttons for snapshots of a link's page, at the end of the bar. */
  makeSnapshotButtons?(record: StackRecord, isCurrent: () => boolean): Promise<readonly HTMLElement[]>;
  /** Finds tags for a link that somebody is writing. */
  suggestTags?: TagSuggestionOptions["request"];
}

export const detailsHooks: DetailsHooks = {};
