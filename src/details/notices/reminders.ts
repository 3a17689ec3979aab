/**
 * The reminder in the details of a link: its countdown among the notices, and the button for setting and canceling it.
 * Another subsystem manages the reminders themselves (`detailsHooks.reminders`); without it, they can't be canceled
 * here.
 */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { q } from "../../core/q/index.ts";
import { formatDate, lang, parseServerTimestamp } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { account, type ReminderRecord } from "../../server/state/index.ts";
import { detailsHooks, type SavedReminder } from "../form/index.ts";
import { loadForButton, type SlidePanel, toggleSlidePanel } from "../panels/index.ts";
import { broadcastReminderChange, type DetailsPart, type DetailsView } from "../view/index.ts";
import { eventLogOf } from "./notices-of-view.ts";
import { formatReminderCountdown, timeUntilNextChange } from "./reminder-countdown.ts";

const KEY = "reminder";

const timers = new WeakMap<DetailsView, ReturnType<typeof setTimeout>>();

function reminderOf({ stack_id }: Pick<StackRecord, "stack_id">): ReminderRecord | undefined {
  return account.remindersByStackId?.[stack_id];
}

/** Shows the countdown of a reminder until it is due. */
export function startReminderCountdown(view: DetailsView, reminder: ReminderRecord, flash = true): void {
  stopReminderCountdown(view);
  const log = eventLogOf(view);
  const text = formatReminderCountdown(reminder.remind_at);
  if (text === null) {
    // Its alert removes it from the account.
    applyReminderChange(view, null);
    return;
  }
  if (log?.has(KEY)) log.setText(KEY, text);
  else {
    const label = lang("[[Cancel =b4995d]]");
    const onClick = () => cancelReminderFromLog(reminderOf(reminder) ?? reminder);
    log?.set(KEY, { text, flash, actions: detailsHooks.reminders ? [{ label, onClick }] : [] });
  }
  const next = () => startReminderCountdown(view, reminder);
  timers.set(view, setTimeout(next, timeUntilNextChange(reminder.remind_at)));
}

export function stopReminderCountdown(view: DetailsView): void {
  clearTimeout(timers.get(view));
  timers.delete(view);
}

/** Call this when the reminder of the displayed link was added, changed or removed. */
export function applyReminderChange(view: DetailsView, reminder: ReminderRecord | null, flash = true): void {
  view.linkDetailsEditor.actionBar?.setReminderSelected(reminder !== null);
  if (reminder) startReminderCountdown(view, reminder, flash);
  else {
    stopReminderCountdown(view);
    eventLogOf(view)?.remove(KEY);
  }
}

/** Asks whether to cancel a reminder, and does so. */
export function cancelReminderFromLog(reminder: ReminderRecord): void {
  const date = parseServerTimestamp(reminder.remind_at);
  const time = makeElement("b", "", formatDate(date, { dateStyle: "medium", timeStyle: "short" }));
  const message = makeElement("span", "", `${lang("[[You will be reminded on =dtrmon]]")} `);
  message.append(time);
  const title = lang("[[Cancel Reminder =ztjxky]]");
  const cancel = () => void cancelReminder(reminder);
  q("body").prompt(message, {
    title,
    buttons: [
      [lang("[[Keep =16jwkj]]"), null, "close", "cancel", "dark"],
      [title, cancel, "close", "submit"],
    ],
  });
}

async function cancelReminder(reminder: ReminderRecord): Promise<void> {
  const { cancelReminder: cancel, scheduleTimers } = detailsHooks.reminders!;
  const { hash } = account;
  try {
    await cancel(reminder);
  } catch (error) {
    console.error("A reminder could not be canceled.", error);
    return;
  }
  if (account.hash !== hash) return;
  delete account.remindersByStackId?.[reminder.stack_id];
  scheduleTimers();
  broadcastReminderChange(reminder.stack_id, null);
}

type Dialog = SlidePanel<[number, { onSet(reply: SavedReminder): void }, string]>;
let dialog: Dialog | undefined;

/**
 * Handles clicks on the button for reminders: offers to cancel an existing one, otherwise opens the panel for setting
 * one.
 */
async function setOrCancel(view: DetailsView, button: HTMLElement): Promise<void> {
  const record = view.objMenuStack;
  if (!record || button.ariaBusy) return;
  const { nickname, stack_id } = record;
  const reminder = reminderOf(record);
  if (reminder) {
    cancelReminderFromLog(reminder);
    return;
  }
  const isCurrent = view.createCurrentTest();
  dialog ??= await loadForButton(button, detailsHooks.reminders!.loadDialog);
  if (!dialog || !isCurrent()) return;
  const onSet = (reply: SavedReminder) => {
    if (isCurrent()) applyReminderChange(view, reminderOf(record) ?? { ...reply, stack_id, status: "pending" });
  };
  await toggleSlidePanel(button, dialog, [stack_id, { onSet }, nickname ?? ""]);
  // Closing the panel has reset the button.
  if (isCurrent()) view.linkDetailsEditor.actionBar?.setReminderSelected(Boolean(reminderOf(record)));
}

export const reminders: DetailsPart = {
  reminderAction(view) {
    if (!detailsHooks.reminders) return undefined;
    return (_event, bar) => void setOrCancel(view, bar.button("reminder")!);
  },
  build(view, record) {
    const reminder = reminderOf(record);
    if (reminder) applyReminderChange(view, reminder, false);
  },
  applyReminderChange: (view, _record, reminder) => applyReminderChange(view, reminder),
  close(view) {
    stopReminderCountdown(view);
    const { parentEl } = dialog ?? {};
    if (parentEl && view.$linkDetails.contains(parentEl)) dialog!.destroy();
  },
};
