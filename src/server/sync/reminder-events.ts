/** Updates the account's reminders after changes elsewhere. */
import type { SyncEvent } from "../../../shared/protocol/index.ts";
import { AppState, announceAccountChange, type ReminderRecord } from "../state/index.ts";

/** Applies an event with the action "reminder". Its value is the reminder as an object or as JSON, or only its time. */
export async function applyReminderEvent({ key, value }: SyncEvent, stackId: number): Promise<void> {
  const state = AppState.bookmarks;
  if (key === "set") {
    const posted = readReminder(value);
    const old = state.remindersByStackId?.[stackId];
    // This page has set a later reminder, whose answer arrived first.
    if (Number(posted?.reminder_id) < Number(old?.reminder_id)) return;
    const time = posted ? posted.remind_at : value;
    const remind_at = typeof time === "string" && time ? time : old?.remind_at;
    if (!remind_at) return;
    const reminder: ReminderRecord = {
      reminder_id: Number(posted?.reminder_id) || old?.reminder_id || 0,
      notification_hash: old?.notification_hash,
      label: old?.label ?? posted?.label,
      created: posted?.created ?? old?.created,
      // Postponing a reminder keeps its note.
      note: posted?.note ?? old?.note,
      note_ete_index: posted?.note_ete_index ?? old?.note_ete_index,
      stack_id: stackId,
      remind_at,
      status: "pending",
    };
    state.remindersByStackId ??= {};
    state.remindersByStackId[stackId] = reminder;
    await announceAccountChange("reminders", { stackId, reminder, isDismissed: false }, false);
  } else if (key === "cancel" || key === "dismiss") {
    delete state.remindersByStackId?.[stackId];
    await announceAccountChange("reminders", { stackId, reminder: null, isDismissed: key === "dismiss" }, false);
  }
}

function readReminder(value: unknown): Partial<ReminderRecord> | undefined {
  if (typeof value === "object" && value !== null) return value;
  if (typeof value !== "string" || !value.trim().startsWith("{")) return undefined;
  try {
    return JSON.parse(value) as Partial<ReminderRecord>;
  } catch (error) {
    console.warn("Could not read a synced reminder.", error);
    return undefined;
  }
}
