/**
 * The procedures of reminders. On a collection's page, they concern the visitor's own reminders for items in the
 * collection.
 */
import { isWebAddress } from "../../shared/bookmarks/index.ts";
import { REMINDER_NOTE_LENGTH, reminderLink, type StoredReminder } from "../../shared/protocol/index.ts";
import { addNotification } from "../accounts/index.ts";
import {
  type AccountCall,
  encryptionChanged,
  type Handlers,
  Refusal,
  tooLong,
  withVisibleEvents,
} from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { isSealedText } from "../items/index.ts";
import { Inside } from "../log/index.ts";
import { type Change, refuseWhileConverting, write } from "../write/index.ts";

/** Pages use the time to tell reminders apart, for which seconds are sufficient. */
function timeText(time: number): string {
  return new Date(time).toISOString().slice(0, 19).replace("T", " ");
}

const REMINDERS = `SELECT reminder_id, reminder.stack_id, remind_at, reminder.created, 'pending' AS status, label,
    NULL AS notification_hash, note, note_ete_index
  FROM reminder`;

function findReminder(database: Database, account: number, stackId: number): StoredReminder | undefined {
  const sql = `${REMINDERS} WHERE account = ? AND stack_id = ?`;
  return database.one<StoredReminder>(sql, account, stackId);
}

/**
 * Notifies the account's other windows, unless the item belongs to another user's collection, which they don't know.
 */
function tell(change: Change, { visit }: AccountCall, stackId: number, key: "cancel" | "dismiss" | "set"): void {
  const { account, database } = change;
  refuseWhileConverting(account);
  if (visit) return;
  const value = key === "set" ? findReminder(database, account.id, stackId) : undefined;
  change.log({ table: "stack", event_action: "reminder", stack_id: stackId, key, ...(value && { value }) });
}

/** Refuses texts that others could read, or that nobody could read any more. */
function requireSealed(change: Change, label: string, note: string, generation: number): void {
  const { account } = change;
  const isEncrypted = account.ete_index !== 0;
  if (isEncrypted ? label || (note && !isSealedText(note)) : generation) throw encryptionChanged();
  if (note && generation !== account.ete_index) throw encryptionChanged();
  if (!isEncrypted && note.length > REMINDER_NOTE_LENGTH) throw tooLong();
}

export const reminderProcedures = {
  async reminder_list({ sync }, call) {
    const { account, database, visit } = call;
    const all = database.all<StoredReminder>(
      // A normal join would scan every item of the account.
      `${REMINDERS} CROSS JOIN stack ON stack.stack_id = reminder.stack_id
       WHERE reminder.account = ? AND stack.account = ? ORDER BY remind_at`,
      account.id,
      visit?.collection.account ?? account.id,
    );
    const inside = visit && new Inside(database, [visit.collection.folder]);
    const reminders = inside ? all.filter(({ stack_id }) => inside.has(stack_id)) : all;
    return withVisibleEvents(call, { success: "true", reminders }, sync);
  },

  reminder_set({ label, note = "", note_ete_index = 0, remind_at, stack_id }, call) {
    // The secret is only part of this answer, and isn't sent again.
    let notification_hash: string | null = null;
    const answer = write(call, (change) => {
      const { account, database, now } = change;
      requireSealed(change, label, note, note_ete_index);
      database.run(
        `INSERT OR REPLACE INTO reminder (account, stack_id, remind_at, created, label, note, note_ete_index)
         VALUES (?, ?, ?, ?, ?, ?, ?)`,
        account.id,
        stack_id,
        timeText(remind_at),
        timeText(now),
        label,
        note,
        note ? note_ete_index : 0,
      );
      tell(change, call, stack_id, "set");
      if (!call.visit) {
        database.run("DELETE FROM notification WHERE until <= ?", now);
        const target = reminderLink(stack_id, Math.floor(remind_at / 1000), Math.floor(now / 1000));
        // The link must work when the notification appears.
        const path = addNotification(database, { account: account.id, text: label, target }, Math.max(now, remind_at));
        notification_hash = path.split("/").at(-1)!;
      }
      const { created, remind_at: stored, reminder_id } = findReminder(database, account.id, stack_id)!;
      return { reminder_id, remind_at: stored, created };
    });
    return { ...answer, notification_hash };
  },

  reminder_due: ({ sync }, call) => withVisibleEvents(call, { success: "true" }, sync),

  reminder_dismiss({ remind_at, stack_id }, call) {
    return write(call, (change) => {
      const { account, database } = change;
      const { changes } = database.run(
        "DELETE FROM reminder WHERE account = ? AND stack_id = ? AND remind_at <= ?",
        account.id,
        stack_id,
        // The reminder may have been snoozed in another window. That one stays.
        remind_at === undefined ? "9" : timeText(remind_at),
      );
      if (changes) tell(change, call, stack_id, "dismiss");
      return {};
    });
  },

  cancel_reminder({ reminder_id }, call) {
    return write(call, (change) => {
      const { account, database } = change;
      const reminder = database.one<{ stack_id: number }>(
        "DELETE FROM reminder WHERE account = ? AND reminder_id = ? RETURNING stack_id",
        account.id,
        reminder_id,
      );
      if (reminder) tell(change, call, reminder.stack_id, "cancel");
      return {};
    });
  },

  save_push_subscription({ auth, endpoint, p256dh }, call) {
    if (!isWebAddress(endpoint) || !endpoint.startsWith("https:")) {
      throw new Refusal({ error: "[[This browser can’t receive reminders. =rmpush]]", code: "unusable_endpoint" });
    }
    return write(call, ({ account, database, now }) => {
      database.run("DELETE FROM push_subscription WHERE until <= ?", now);
      const { id } = database.run(
        `INSERT OR REPLACE INTO push_subscription (account, first, endpoint, p256dh, auth, until)
         SELECT account, first, ?, ?, ?, until FROM signed_in JOIN device ON device.id = device
         WHERE device = ? AND account = ?`,
        endpoint,
        p256dh,
        auth,
        call.session.device,
        account.id,
      );
      return { subscription_id: id };
    });
  },
} satisfies Partial<Handlers>;
