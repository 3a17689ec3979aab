/** Adds reminders to the manager page: the alerts of those that are due, and the buttons for setting them. */
import { detailsHooks } from "../details/form/index.ts";
import { broadcastReminderChange, viewsOf } from "../details/view/index.ts";
import { encryptionHooks, wholeTreeDecrypted } from "../encryption/index.ts";
import { account, followSetting, isOn, isPublicPage, onAccountChange } from "../server/state/index.ts";
import { decryptReminderNote } from "./converted-notes.ts";
import { registerReminderWorker } from "./push-subscription.ts";
import { reminderAlerts } from "./reminder-alerts.ts";
import { reminderService } from "./reminder-service.ts";

/** The panel for setting a reminder, one per page */
export async function loadReminderDialog() {
  return (await import("./reminder-dialog.ts")).reminderDialog;
}

/** Updates the reminders in open details. */
function showInDetails(): void {
  const ids = new Set(viewsOf().flatMap(({ objMenuStack }) => objMenuStack?.stack_id ?? []));
  for (const id of ids) broadcastReminderChange(id, account.remindersByStackId[id] ?? null);
}

function stop(): void {
  if (!reminderService.isRunning) return;
  reminderService.stop();
  account.remindersByStackId = {};
  showInDetails();
}

/** Starts with a visit of the manager page. */
export function startReminders(visit: AbortSignal): void {
  detailsHooks.reminders = {
    loadDialog: loadReminderDialog,
    cancelReminder: (reminder) => reminderService.cancelReminder(reminder),
    scheduleTimers: () => reminderService.handleChange(),
  };
  encryptionHooks.decryptReminderNote = decryptReminderNote;
  reminderAlerts.listenForClicks();
  reminderService.onSnooze(broadcastReminderChange);
  onAccountChange(
    "reminders",
    ({ isDismissed, reminder, stackId }) => {
      reminderService.handleChange();
      if (reminder) reminderAlerts.followReminder(stackId, reminder);
      else if (isDismissed) reminderService.dismissReminderDialog(stackId);
    },
    visit,
  );
  // Load the notes again, because they are now encrypted with another key or not at all.
  onAccountChange("encryption", () => void reminderService.fetchReminders(), visit);
  visit.addEventListener("abort", () => {
    reminderService.offSnooze(broadcastReminderChange);
    reminderService.stop();
  });
}

/**
 * Call this when the lists are there, because reminders need the titles of their items. Follows the account's setting
 * for reminders.
 */
export async function followReminders(visit: AbortSignal): Promise<void> {
  await wholeTreeDecrypted();
  if (visit.aborted) return;
  const start = () => {
    void registerReminderWorker();
    void reminderService.start(showInDetails);
  };
  if (!isPublicPage()) followSetting("reminders", (value) => (isOn(value) ? start() : stop()), visit);
  else if (isOn(account.user?.reminders)) start();
}
