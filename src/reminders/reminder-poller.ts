/**
 * `ReminderPoller`: brings the reminders of the open account, and tells when one comes due. One for each run of the service. It waits
 * a minute at most before it asks the clock again: a page's timers end at once beyond some weeks, and stand still while the computer
 * sleeps.
 */
import { locateStackItem } from "../../shared/bookmarks/index.ts";
import type { StoredReminder } from "../../shared/protocol/index.ts";
import { codeOf, REQUEST_CANCELED } from "../core/errors/index.ts";
import { callProcedure } from "../server/requests/index.ts";
import { account, isKioskMode, type ReminderRecord } from "../server/state/index.ts";
import { secondsOf, timeOf } from "./reminder-times.ts";

export type FireReminder = (
  stackId: number,
  remindAt: number | undefined,
  created: number | undefined,
  record: ReminderRecord,
) => void;

const LONGEST_WAIT = 60_000;

/** Whether a path is that of an account, or of a public collection: alerts show nowhere else. */
export function isPageOfLists(path: string): boolean {
  return /^\/(?:[a-z\d]{30}|w\/[^/]+)\/?$/.test(path);
}

export class ReminderPoller {
  onFire: FireReminder | null = null;
  onFetch: ((list: readonly StoredReminder[]) => void) | null = null;
  scheduledTimers: ReturnType<typeof setTimeout>[] = [];
  /** Final: late answers and timers do nothing. */
  stopped = false;
  /** Ends the wait for the focus. */
  _pendingFocusHandler: AbortController | null = null;
  /** The server couldn't be asked yet. */
  #mustFetch = false;
  /** Counts what this page has changed itself: an older answer doesn't know of it. */
  #revision = 0;

  start(): Promise<void> {
    return this.fetch();
  }

  stop(): void {
    this.stopped = true;
    this.#clearTimers();
    this._pendingFocusHandler?.abort();
    this._pendingFocusHandler = null;
    this.onFire = null;
  }

  async fetch(): Promise<void> {
    if (this.stopped) return;
    const revision = this.#revision;
    let list: readonly StoredReminder[] | undefined;
    try {
      const post = { sync: () => account.sync };
      ({ reminders: list } = await callProcedure("reminder_list", post, { ofAccount: true, takesEvents: true }));
      this.#mustFetch = false;
    } catch (error) {
      if (codeOf(error) !== REQUEST_CANCELED) console.warn("The reminders could not be loaded yet.", error);
      this.#mustFetch = true;
    }
    if (this.stopped) return;
    if (list && revision !== this.#revision) return this.fetch();
    if (list) account.remindersByStackId = Object.fromEntries(list.map((record) => [record.stack_id, record]));
    this.scheduleTimers();
    if (list) this.onFetch?.(list);
  }

  /** This page has set or ended a reminder. */
  noteChange(): void {
    this.#revision++;
    this.scheduleTimers();
  }

  /** Waits for the next reminder of the account. What is due already fires once whoever asks has finished. */
  scheduleTimers(): void {
    this.#clearTimers();
    if (this.stopped) return;
    const now = Date.now();
    const due: { record: ReminderRecord; time: number }[] = [];
    let next = this.#mustFetch ? now + LONGEST_WAIT : Number.POSITIVE_INFINITY;
    for (const record of Object.values(account.remindersByStackId ?? {})) {
      const time = timeOf(record.remind_at);
      if (time <= now) due.push({ record, time });
      else if (time < next) next = time;
    }
    if (due.length) {
      setTimeout(() => this.#fire(due));
      // Some may not be shown yet, such as those of items that are still on their way here.
      next = Math.min(next, now + LONGEST_WAIT);
    }
    if (next === Number.POSITIVE_INFINITY) return;
    this.scheduledTimers.push(setTimeout(() => this.#tick(), Math.min(next - now, LONGEST_WAIT)));
  }

  #tick(): void {
    if (this.#mustFetch) void this.fetch();
    else this.scheduleTimers();
  }

  #clearTimers(): void {
    this.scheduledTimers.forEach(clearTimeout);
    this.scheduledTimers = [];
  }

  #fire(due: { record: ReminderRecord; time: number }[]): void {
    if (this.stopped || isKioskMode() || !isPageOfLists(location.pathname)) return;
    let hasFired = false;
    for (const { record } of due.sort((a, b) => a.time - b.time)) {
      const { created, remind_at, stack_id } = record;
      // It was put off or ended a moment ago, or its bookmark isn't there.
      if (account.remindersByStackId[stack_id] !== record || !locateStackItem(account.stack, stack_id)) continue;
      this.onFire?.(Number(stack_id), secondsOf(remind_at), secondsOf(created), record);
      delete account.remindersByStackId[stack_id];
      hasFired = true;
    }
    if (hasFired) this.#syncDue();
  }

  /** Asks what has become of due reminders elsewhere, once people are back. */
  #syncDue(): void {
    if (this.stopped || this._pendingFocusHandler) return;
    if (document.hasFocus()) {
      void this.#postDue();
      return;
    }
    const waiting = new AbortController();
    this._pendingFocusHandler = waiting;
    const goOn = () => {
      this._pendingFocusHandler = null;
      if (!this.stopped) void this.#postDue();
    };
    window.addEventListener("focus", goOn, { once: true, signal: waiting.signal });
  }

  async #postDue(): Promise<void> {
    try {
      await callProcedure("reminder_due", { sync: () => account.sync }, { ofAccount: true, takesEvents: true });
    } catch (error) {
      if (codeOf(error) !== REQUEST_CANCELED) console.warn("Due reminders could not be brought up to date.", error);
    }
  }
}
