/** Reminders for bookmarks, and the subscriptions through which browsers receive them while no page is open. */
import { type Answer, answers, type Flag } from "./answer.ts";
import { cursor, item, moment, optional, text, whole } from "./fields.ts";
import { reads, writes } from "./procedure.ts";
import type { SyncEvent } from "./sync-event.ts";

/** A reminder as stored in its account. Times are in UTC, "YYYY-MM-DD hh:mm:ss". */
export interface StoredReminder {
  reminder_id: number;
  stack_id: number;
  remind_at: string;
  /** When the reminder was set */
  created: string;
  status: "pending";
  /** The title of the bookmark at that time, or "" on encrypted accounts */
  label: string;
  /** Only contained in the answer that sets the reminder, because the server doesn't store valid links */
  notification_hash: string | null;
  note: string;
  /** The generation of the key with which the note is encrypted; 0 means not encrypted */
  note_ete_index: number;
}

/** The maximum length of a note, in characters */
export const REMINDER_NOTE_LENGTH = 10_000;
/** The maximum length of a posted note, which is longer if it is encrypted */
const POSTED_LENGTH = 65_535;

interface ReminderAnswer extends Answer {
  updateSync?: SyncEvent[];
}

/**
 * Returns the URL fragment that opens the alert of a reminder in its account's page. Times are Unix times in seconds.
 */
export function reminderLink(stackId: number, remindAt: number, created: number): string {
  return `#task/r/${stackId}/${remindAt}/${created}`;
}

/** Parses the URL fragment of a reminder. Returns undefined for other fragments. Text after it is ignored. */
export function readReminderLink(
  fragment: string,
): { stackId: number; remindAt: number | undefined; created: number | undefined } | undefined {
  const parts = /^#task\/r\/(\d+)(?:\/(\d+))?(?:\/(\d+))?/.exec(fragment);
  if (!parts) return undefined;
  const [stackId, remindAt, created] = parts.slice(1).map((part) => (part ? Number(part) : undefined));
  return { stackId: stackId!, remindAt, created };
}

/** On the page of a collection, reminders belong to the visitor and refer to items in the collection. */
const people = ["owner", "visitor"] as const;

export const reminders = {
  /**
   * Returns all reminders that are neither dismissed nor canceled, including those that became due while no page was
   * open.
   */
  reminder_list: reads(people, { sync: cursor }, answers<ReminderAnswer & { reminders: StoredReminder[] }>()),
  /** Sets the reminder of an item, replacing the previous one. */
  reminder_set: writes(
    people,
    {
      stack_id: item,
      remind_at: moment,
      label: text(),
      note: optional(text(POSTED_LENGTH)),
      note_ete_index: optional(whole),
    },
    answers<Pick<StoredReminder, "reminder_id" | "remind_at" | "created" | "notification_hash">>(),
  ),
  /**
   * Called when a reminder becomes due in a page. Returns changes that were made elsewhere in the meantime, and changes
   * nothing.
   */
  reminder_due: reads(people, { sync: cursor }, answers<ReminderAnswer>()),
  /** Dismisses a reminder that the user has seen, if it still has this time. */
  reminder_dismiss: writes(people, { stack_id: whole, remind_at: optional(moment) }),
  /** Cancels a reminder before it is due. */
  cancel_reminder: writes(people, { reminder_id: whole }),
  /** Stores the address at which a browser receives reminders as long as the account is signed in there. */
  save_push_subscription: writes(
    people,
    { endpoint: text(2000), p256dh: text(200), auth: text(100) },
    answers<{ subscription_id: number }>(),
  ),
};

/** Information about the reminders of a collection's visitor, sent when the collection is loaded */
export interface VisitorReminders {
  /** Whether the visitor's account uses reminders */
  reminders: 0 | 1;
  /** Whether the visitor's account is encrypted. Its notes can't be encrypted on this page. */
  encrypted: Flag;
}
