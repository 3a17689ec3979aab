/** Reminders of bookmarks, and where browsers are told of them while no page is open. */
import { type Answer, answers, type Flag } from "./answer.ts";
import { cursor, item, moment, optional, text, whole } from "./fields.ts";
import { reads, writes } from "./procedure.ts";
import type { SyncEvent } from "./sync-event.ts";

/** One reminder as its account has it. Times are in UTC, "YYYY-MM-DD hh:mm:ss". */
export interface StoredReminder {
  reminder_id: number;
  stack_id: number;
  remind_at: string;
  /** When it was set. */
  created: string;
  status: "pending";
  /** The bookmark's title at that time; "" on encrypted accounts. */
  label: string;
  /** Only the answer that sets a reminder has it: the server keeps none that leads anywhere. */
  notification_hash: string | null;
  note: string;
  /** The generation of the key that has sealed the note; 0 is plain. */
  note_ete_index: number;
}

/** The longest note that people may write, in characters. */
export const REMINDER_NOTE_LENGTH = 10_000;
/** How long a note may be as it is posted: sealed ones are longer. */
const POSTED_LENGTH = 65_535;

interface ReminderAnswer extends Answer {
  updateSync?: SyncEvent[];
}

/**
 * The fragment that opens the alert of a reminder in its account's page. Times are Unix times in seconds.
 */
export function reminderLink(stackId: number, remindAt: number, created: number): string {
  return `#task/r/${stackId}/${remindAt}/${created}`;
}

/** What a reminder's fragment names; nothing for any other. Text behind it is ignored. */
export function readReminderLink(
  fragment: string,
): { stackId: number; remindAt: number | undefined; created: number | undefined } | undefined {
  const parts = /^#task\/r\/(\d+)(?:\/(\d+))?(?:\/(\d+))?/.exec(fragment);
  if (!parts) return undefined;
  const [stackId, remindAt, created] = parts.slice(1).map((part) => (part ? Number(part) : undefined));
  return { stackId: stackId!, remindAt, created };
}

/** On a collection's page, reminders are the visitor's own, of items that lie in the collection. */
const people = ["owner", "visitor"] as const;

export const reminders = {
  /** All that are neither dismissed nor cancelled, also those that came due while nobody looked. */
  reminder_list: reads(people, { sync: cursor }, answers<ReminderAnswer & { reminders: StoredReminder[] }>()),
  /** Sets the reminder of an item, in place of the one that it has. */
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
  /** A reminder has come due in a page: brings what has become of it elsewhere, and changes nothing. */
  reminder_due: reads(people, { sync: cursor }, answers<ReminderAnswer>()),
  /** Ends a reminder that was seen, if it is still the one for this time. */
  reminder_dismiss: writes(people, { stack_id: whole, remind_at: optional(moment) }),
  /** Ends a reminder before it is due. */
  cancel_reminder: writes(people, { reminder_id: whole }),
  /** Where a browser is told of reminders as long as its account stays signed in there. */
  save_push_subscription: writes(
    people,
    { endpoint: text(2000), p256dh: text(200), auth: text(100) },
    answers<{ subscription_id: number }>(),
  ),
};

/** What the load of a collection says about the reminders of the account that visits it. */
export interface VisitorReminders {
  /** Whether that account wants reminders. */
  reminders: 0 | 1;
  /** It is encrypted: its words can't be sealed on this page. */
  encrypted: Flag;
}
