/**
 * `reminderService`, the service for reminders: loads those of the open account, shows their alerts, and sets new ones.
 * It runs while reminders are turned on in the account. Used by the details, the form for new bookmarks and the panel
 * for reminders.
 */
import type { AnswerOf, Refused, StoredReminder } from "../../shared/protocol/index.ts";
import { callProcedure } from "../server/requests/index.ts";
import { account, type ReminderRecord } from "../server/state/index.ts";
import {
  getPushSubscriptionId,
  requestNotificationPermission,
  resetPushSubscription,
  subscribeToPush,
} from "./push-subscription.ts";
import { reminderAlerts } from "./reminder-alerts.ts";
import { ReminderPoller } from "./reminder-poller.ts";
import { labelToSend, noteToSend } from "./reminder-words.ts";

export type SnoozeCallback = (stackId: number, record: ReminderRecord) => void;

export interface NewReminder {
  stackId: number;
  /** An ISO 8601 timestamp in UTC */
  remindAt: string;
  label?: string;
  note?: string;
}

type SetAnswer = Exclude<AnswerOf<"reminder_set">, Refused>;

/** The data that the server stores. Notes are already encrypted if necessary. */
interface Post {
  stack_id: number;
  remind_at: string;
  label: string;
  note?: string;
  note_ete_index?: number;
}

class ReminderService {
  #poller: ReminderPoller | undefined;
  readonly #snoozeCallbacks = new Set<SnoozeCallback>();

  subscribeToPush = subscribeToPush;
  getPushSubscriptionId = getPushSubscriptionId;
  requestNotificationPermission = requestNotificationPermission;
  resetPushSubscription = resetPushSubscription;

  get isRunning(): boolean {
    return this.#poller !== undefined;
  }

  /**
   * Starts with the open account when its items are there. `onFetch` is called whenever its reminders have been loaded.
   */
  async start(onFetch: () => void = () => {}): Promise<void> {
    this.#poller?.stop();
    const poller = new ReminderPoller();
    this.#poller = poller;
    poller.onFire = (stackId, remindAt, created, record) =>
      void reminderAlerts.showDialog(stackId, remindAt, created, 0, record);
    poller.onFetch = onFetch;
    reminderAlerts.connect({
      postReminder: (post) => this.postReminder(post),
      handleChange: () => poller.handleChange(),
      onSnooze: (stackId, record) => this.#notifySnooze(stackId, record),
    });
    await poller.start();
    // Only now are the notes available for alerts opened by links.
    if (!poller.stopped) reminderAlerts.listen();
  }

  /** Call this when the account closes or reminders are turned off. */
  stop(): void {
    this.#poller?.stop();
    this.#poller = undefined;
    reminderAlerts.reset();
    this.resetPushSubscription();
  }

  async fetchReminders(): Promise<void> {
    await this.#poller?.fetch();
  }

  scheduleTimers(): void {
    this.#poller?.scheduleTimers();
  }

  /** The account's reminders have changed in this page or through an event, so earlier answers are outdated. */
  handleChange(): void {
    this.#poller?.handleChange();
  }

  /** Rejects with the server's message or the request's error if the reminder can't be set. */
  async setReminder({ label, note, remindAt, stackId }: NewReminder): Promise<SetAnswer> {
    const words = await noteToSend(note);
    const post = { stack_id: stackId, remind_at: remindAt, label: labelToSend(label), ...words };
    const { answer } = await this.postReminder(post);
    // If the user refuses, reminders still appear while a page is open.
    this.subscribeToPush().catch((error: unknown) =>
      console.info("This browser doesn't support push messages.", error),
    );
    return answer;
  }

  /** Sets a reminder and stores it in the account's state. */
  async postReminder(post: Post): Promise<{ answer: SetAnswer; record: ReminderRecord }> {
    const { hash } = account;
    const options = { sync: `reminder ${post.stack_id}`, appliesEvents: true };
    const answer = (await callProcedure("reminder_set", { ...post, sync: () => account.sync }, options)) as SetAnswer;
    const { created, notification_hash, remind_at, reminder_id } = answer;
    const { label, note = "", note_ete_index = 0, stack_id } = post;
    const record: ReminderRecord = {
      ...{ reminder_id, stack_id, remind_at: remind_at || post.remind_at, created, status: "pending" },
      ...{ label, note, note_ete_index, notification_hash },
    };
    // Another window may have set a later one, whose event arrived first.
    const isLatest = (account.remindersByStackId?.[stack_id]?.reminder_id ?? 0) <= reminder_id;
    if (account.hash === hash && isLatest) {
      account.remindersByStackId ??= {};
      account.remindersByStackId[stack_id] = record;
      this.#poller?.handleChange();
    }
    return { answer, record };
  }

  /** Ends a reminder that isn't due yet. */
  async cancelReminder({ reminder_id }: ReminderRecord): Promise<void> {
    const post = { reminder_id, sync: () => account.sync };
    await callProcedure("cancel_reminder", post, { sync: "reminder", appliesEvents: true });
  }

  onSnooze(callback: SnoozeCallback): void {
    this.#snoozeCallbacks.add(callback);
  }

  offSnooze(callback: SnoozeCallback): void {
    this.#snoozeCallbacks.delete(callback);
  }

  /** Closes the alert of a bookmark without telling the server. */
  dismissReminderDialog(stackId: number): void {
    reminderAlerts.closeQuietly(stackId);
  }

  /** The fields of reminders that pages use; an empty array if the value isn't an array */
  normalizeReminders(list: unknown): ReminderRecord[] {
    if (!Array.isArray(list)) return [];
    return (list as StoredReminder[]).map(
      ({ created, label = "", notification_hash = null, remind_at, reminder_id, stack_id, status }) => ({
        ...{ reminder_id, stack_id, remind_at, created, status, label, notification_hash },
      }),
    );
  }

  #notifySnooze(stackId: number, record: ReminderRecord): void {
    for (const callback of this.#snoozeCallbacks) {
      try {
        callback(stackId, record);
      } catch (error) {
        console.error("Reminder snooze callback failed.", error);
      }
    }
  }
}

export const reminderService = new ReminderService();
