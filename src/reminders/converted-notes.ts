/** The decrypted notes of reminders, for encrypting or decrypting an account */
import type { StoredReminder } from "../../shared/protocol/index.ts";
import { callProcedure } from "../server/requests/index.ts";
import { account, openSealed } from "../server/state/index.ts";

/** Requested only once, because reminders can't change while a conversion is running */
let known: { of: string; byStackId: Promise<Map<number, StoredReminder>> } | undefined;

async function load(): Promise<Map<number, StoredReminder>> {
  const { reminders } = await callProcedure("reminder_list", { sync: "" }, { ofAccount: true });
  if (!reminders) throw new Error("The reminders could not be loaded.");
  return new Map(reminders.map((reminder) => [reminder.stack_id, reminder]));
}

/** The note of an item's reminder, or ""; undefined if the item has no reminder. Rejects if it can't be decrypted. */
export async function decryptReminderNote(stackId: number): Promise<string | undefined> {
  const { conversion, ete_index, hash } = account;
  const of = `${hash} ${conversion?.id} ${ete_index}`;
  if (known?.of !== of) known = { of, byStackId: load() };
  const current = known;
  let reminder: StoredReminder | undefined;
  try {
    reminder = (await current.byStackId).get(stackId);
  } catch (error) {
    if (known === current) known = undefined;
    throw error;
  }
  if (!reminder?.note || !reminder.note_ete_index) return reminder?.note;
  const note = await openSealed(reminder.note, reminder.note_ete_index);
  if (note === null) throw new Error("This device has no key for the note of a reminder.");
  return String(note);
}
