/**
 * `ReminderPoller`: loads the reminders of the open account, and reports when one is due. There is one for each run of
 * the service. It checks the clock at least once a minute, because timers of more than a few weeks fire immediately,
 * and timers stop while the computer sleeps.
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

const MAX_WAIT = 60_000;
/** How many reminders fire at once. The page stays responsive between the portions. */
const BATCH = 100;

/** Whether a path belongs to an account or a public collection. Alerts are only shown there. */
export function isPageOfLists(path: string): boolean {
  return /^\/(?:[a-z\d]{30}|w\/[^/]+)\/?$/.test(path);
}

export class ReminderPoller {
  onFire: FireReminder | null = null;
  onFetch: ((list: readonly StoredReminder[]) => void) | null = null;
  scheduledTimers: ReturnType<typeof setTimeout>[] = [];
  /** Final: late answers and timers have no effect. */
  stopped = false;
  /** Ends waiting for the focus. */
  _pendingFocusHandler: AbortController | null = null;
  /** The reminders couldn't be loaded yet. */
  #mustFetch = false;
  /** Counts changes made in this page, which earlier answers don't contain. */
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
      ({ reminders: list } = await callProcedure("reminder_list", post, { ofAccount: true, appliesEvents: true }));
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
  handleChange(): void {
    this.#revision++;
    this.scheduleTimers();
  }

  /** Waits for the next reminder of the account. Reminders that are already due fire after the caller has finished. */
  scheduleTimers(): void {
    this.#clearTimers();
    if (this.stopped) return;
    const now = Date.now();
    const due: { record: ReminderRecord; time: number }[] = [];
    let next = this.#mustFetch ? now + MAX_WAIT : Number.POSITIVE_INFINITY;
    for (const record of Object.values(account.remindersByStackId ?? {})) {
      const time = timeOf(record.remind_at);
      if (time <= now) due.push({ record, time });
      else if (time < next) next = time;
    }
    if (due.length) {
      due.sort((a, b) => a.time - b.time);
      setTimeout(() => this.#fire(due));
      // Some can't be shown yet, for example because their items are still loading.
      next = Math.min(next, now + MAX_WAIT);
    }
    if (next === Number.POSITIVE_INFINITY) return;
    this.scheduledTimers.push(setTimeout(() => this.#tick(), Math.min(next - now, MAX_WAIT)));
  }

  #tick(): void {
    if (this.#mustFetch) void this.fetch();
    else this.scheduleTimers();
  }

  #clearTimers(): void {
    this.scheduledTimers.forEach(clearTimeout);
    this.scheduledTimers = [];
  }

  #fire(due: { record: ReminderRecord; time: number }[], hasFired = false): void {
    if (this.stopped || isKioskMode() || !isPageOfLists(location.pathname)) return;
    let fires = hasFired;
    for (const { record } of due.slice(0, BATCH)) {
      const { created, remind_at, stack_id } = record;
      // The reminder was snoozed or ended a moment ago, or its bookmark doesn't exist here.
      if (account.remindersByStackId[stack_id] !== record || !locateStackItem(account.stack, stack_id)) continue;
      this.onFire?.(Number(stack_id), secondsOf(remind_at), secondsOf(created), record);
      delete account.remindersByStackId[stack_id];
      fires = true;
    }
    if (due.length > BATCH) setTimeout(() => this.#fire(due.slice(BATCH), fires));
    else if (fires) this.#syncDue();
  }

  /** When the user returns, checks what has happened to due reminders elsewhere. */
  #syncDue(): void {
    if (this.stopped || this._pendingFocusHandler) return;
    if (document.hasFocus()) {
      void this.#postDue();
      return;
    }
    const waiting = new AbortController();
    this._pendingFocusHandler = waiting;
    const onReturn = () => {
      this._pendingFocusHandler = null;
      if (!this.stopped) void this.#postDue();
    };
    window.addEventListener("focus", onReturn, { once: true, signal: waiting.signal });
  }

  async #postDue(): Promise<void> {
    try {
      await callProcedure("reminder_due", { sync: () => account.sync }, { ofAccount: true, appliesEvents: true });
    } catch (error) {
      if (codeOf(error) !== REQUEST_CANCELED) console.warn("Due reminders could not be updated.", error);
    }
  }
}
