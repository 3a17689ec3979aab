/**
 * `reminderAlerts`, the alerts of due reminders in the page. Each shows its bookmark, and can be snoozed, opened or
 * dismissed. The service shows them; links and clicks on notifications open them again.
 */
import { locateStackItem, type StackRecord } from "../../shared/bookmarks/index.ts";
import { readReminderLink } from "../../shared/protocol/index.ts";
import { codeOf, REQUEST_CANCELED } from "../core/errors/index.ts";
import type { PromptHandle } from "../core/page-plugins/index.ts";
import { q } from "../core/q/index.ts";
import { lang } from "../core/texts/index.ts";
import { callProcedure, ProcedureError } from "../server/requests/index.ts";
import { account, isKioskMode, isSealedAccount, type ReminderRecord } from "../server/state/index.ts";
import { notifyWindowsOf } from "../server/sync/index.ts";
import { overdueText, snoozeMoment } from "./alert-texts.ts";
import type { SnoozeCallback } from "./reminder-service.ts";
import { secondsOf } from "./reminder-times.ts";
import { labelToSend, readReminderNote } from "./reminder-words.ts";

export interface AlertHooks {
  postReminder(post: {
    stack_id: number;
    remind_at: string;
    label: string;
    note?: string;
    note_ete_index?: number;
  }): Promise<{ record: ReminderRecord }>;
  /** The account's reminders have changed in this page. */
  handleChange(): void;
  onSnooze: SnoozeCallback;
}

interface OpenAlert {
  /** Null while it is being created */
  dialog: PromptHandle | null;
  /** Closes without telling the server. */
  suppressServerDismiss: boolean;
  remindAt: number | undefined;
}

type ShowArguments = [
  stackId: number | string,
  remindAt?: number | undefined,
  created?: number | undefined,
  attempt?: number,
  record?: ReminderRecord | undefined,
];

const RETRY = 500;
const MAX_RETRIES = 10;
const DISMISS_AGAIN = 30_000;
/** More would cover each other. The next one is shown when one is closed. */
const MAX_OPEN = 3;
/** The message type that the service worker sends when its notification is clicked */
const CLICK_MESSAGE = "task-deeplink";

const keyOf = (stackId: number, remindAt = 0) => `${stackId}:${remindAt}`;

class ReminderAlerts {
  listening = false;
  /** Each alert is shown once per page, unless a link requests it. */
  readonly shownReminderKeys = new Set<string>();
  readonly _openDialogs = new Map<number, OpenAlert>();
  #waiting: { stackId: number; remindAt: number | undefined; show: ShowArguments }[] = [];
  #hooks: AlertHooks | undefined;
  #listensForClicks = false;
  /** A notification that was clicked before the page had loaded its reminders */
  #earlyClick: unknown;
  #isReady = false;
  /** Changes when all alerts are closed, which invalidates pending ones. */
  #run = 0;

  connect(hooks: AlertHooks): void {
    this.#hooks = hooks;
  }

  /** Closes all alerts without answering them, so that their reminders appear again. */
  reset(): void {
    this.#run++;
    this.#hooks = undefined;
    this.#earlyClick = undefined;
    this.#isReady = false;
    this.#waiting = [];
    for (const stackId of [...this._openDialogs.keys()]) this.closeQuietly(stackId);
    this._openDialogs.clear();
    this.shownReminderKeys.clear();
  }

  /** Listens for clicked notifications from the start of the page, because each click is only reported once. */
  listenForClicks(): void {
    if (this.#listensForClicks) return;
    this.#listensForClicks = true;
    const { serviceWorker } = navigator;
    serviceWorker?.addEventListener("message", ({ data }) => this.#handleWorkerMessage(data));
    serviceWorker?.startMessages();
  }

  /** Shows the alerts requested by the page's address and by a click, and from then on further ones. */
  listen(): void {
    this.handleHash(location.hash);
    this.#isReady = true;
    this.#handleWorkerMessage(this.#earlyClick);
    this.#earlyClick = undefined;
    if (this.listening) return;
    this.listening = true;
    window.addEventListener("hashchange", () => this.#hooks && this.handleHash(location.hash));
  }

  #handleWorkerMessage(message: unknown): void {
    const { type, url } = (message ?? {}) as { type?: unknown; url?: unknown };
    if (type !== CLICK_MESSAGE || typeof url !== "string") return;
    if (!this.#isReady) {
      this.#earlyClick = message;
      return;
    }
    try {
      if (!/^\/[a-z\d]{30}\/?$/.test(location.pathname)) return;
      const target = new URL(url, location.href);
      const [, other] = /^\/([a-z\d]{30})\/?$/.exec(target.pathname) ?? [];
      if (!other || other === account.hash) this.handleHash(target.hash);
    } catch (error) {
      console.warn("The address of a clicked notification could not be opened.", error);
    }
  }

  /** Opens the alert that a link names, even if it was shown before. */
  handleHash(hash: string): void {
    const link = readReminderLink(hash);
    if (!link) return;
    const { created, remindAt, stackId } = link;
    history.replaceState(history.state, "", location.pathname);
    this.shownReminderKeys.delete(keyOf(stackId, remindAt));
    void this.showDialog(stackId, remindAt, created);
  }

  /** Shows the alert of a bookmark, unless it was already shown or alerts aren't possible here. */
  async showDialog(...[id, remindAt, created, attempt = 0, given]: ShowArguments): Promise<void> {
    const stackId = Number.parseInt(String(id), 10);
    const record = given ?? account.remindersByStackId?.[stackId];
    const key = keyOf(stackId, remindAt);
    if (!stackId || !account.hash || isKioskMode()) return;
    if (this.shownReminderKeys.has(key) || this._openDialogs.has(stackId)) return;
    const run = this.#run;
    if (!account.stack || !account.proc?.search?.openStack) {
      if (attempt >= MAX_RETRIES) return;
      setTimeout(() => run === this.#run && void this.showDialog(id, remindAt, created, attempt + 1, record), RETRY);
      return;
    }
    if (this._openDialogs.size >= MAX_OPEN) {
      this.#waiting.push({ stackId, remindAt, show: [stackId, remindAt, created, attempt, record] });
      return;
    }
    this.shownReminderKeys.add(key);
    const entry: OpenAlert = { dialog: null, suppressServerDismiss: false, remindAt };
    this._openDialogs.set(stackId, entry);
    try {
      const [{ buildAlertContent }, note] = await Promise.all([import("./alert-content.ts"), readReminderNote(record)]);
      // Several alerts opening in the same task would block the page.
      await new Promise((resolve) => setTimeout(resolve));
      if (run !== this.#run || entry.suppressServerDismiss) return;
      this.#open(entry, { stackId, remindAt, created, record, note, buildAlertContent });
    } catch (error) {
      console.error("The alert of a reminder can't be shown.", error);
      this._openDialogs.delete(stackId);
      this.shownReminderKeys.delete(key);
      // A computer that has just woken up has no network yet. Due reminders appear again after a minute.
      if (record && run === this.#run) account.remindersByStackId[stackId] ??= record;
    }
  }

  #open(
    entry: OpenAlert,
    {
      buildAlertContent,
      created,
      note,
      record,
      remindAt,
      stackId,
    }: {
      stackId: number;
      remindAt: number | undefined;
      created: number | undefined;
      record: ReminderRecord | undefined;
      note: string;
      buildAlertContent: typeof import("./alert-content.ts").buildAlertContent;
    },
  ): void {
    const bookmark = locateStackItem(account.stack, stackId)?.item;
    const closed = new AbortController();
    const { element, sinceDue } = buildAlertContent({
      ...{ bookmark, remindAt, created, note },
      snooze: (button, to) => void this.#snooze(entry, { stackId, bookmark, record, button, to, element }),
    });
    const dialog = q("body").prompt(element, {
      title: lang("[[Bookmark Reminder =8olwbh]]"),
      width: 440,
      isAlert: true,
      buttons: [
        [lang("[[Dismiss =rmadis]]"), null, "close", "dark"],
        [lang("[[Open =rmaopn]]"), () => bookmark && void openBookmark(bookmark), "close", "submit"],
      ],
    });
    dialog.model.classList.add("bookmarkReminderDialog");
    entry.dialog = dialog;
    const close = dialog.close.bind(dialog);
    // Every way of closing the alert calls this.
    dialog.close = () => {
      if (closed.signal.aborted) return;
      closed.abort();
      if (this._openDialogs.get(stackId) === entry) this._openDialogs.delete(stackId);
      close();
      if (!entry.suppressServerDismiss) void this.#dismiss(stackId, remindAt);
      this.#showNext();
    };
    if (sinceDue) followTime(sinceDue, remindAt!, closed.signal);
    notifyDesktop(stackId, remindAt, bookmark);
  }

  #showNext(): void {
    const next = this.#waiting.shift();
    if (next) void this.showDialog(...next.show);
  }

  async #snooze(
    entry: OpenAlert,
    {
      bookmark,
      button,
      element,
      record,
      stackId,
      to,
    }: {
      stackId: number;
      bookmark: StackRecord | undefined;
      record: ReminderRecord | undefined;
      button: HTMLButtonElement;
      to: number | "tomorrow-am";
      element: HTMLElement;
    },
  ): Promise<void> {
    const box = element.querySelector<HTMLElement>(".reminderSnooze")!;
    const label = button.textContent;
    const hooks = this.#hooks;
    if (!hooks) return;
    box.classList.add("busy");
    box.inert = true;
    button.classList.remove("failed");
    q(button).buttonLoading();
    try {
      const { record: next } = await hooks.postReminder({
        stack_id: stackId,
        remind_at: snoozeMoment(to).toISOString(),
        label: labelToSend(bookmark?.nickname),
        ...(record?.note && { note: record.note, note_ete_index: record.note_ete_index ?? 0 }),
      });
      hooks.onSnooze(stackId, next);
      entry.suppressServerDismiss = true;
      entry.dialog?.close();
    } catch (error) {
      if (codeOf(error) !== REQUEST_CANCELED) console.error("Snooze request failed:", error);
      q(button).buttonStopLoading();
      button.classList.add("failed");
      button.textContent = lang("[[Not saved =rmansv]]");
      setTimeout(() => {
        button.textContent = label;
      }, 3000);
      box.classList.remove("busy");
      box.inert = false;
    }
  }

  /** Ends the displayed reminder, here and in the account's other windows. A later one for the same bookmark stays. */
  async #dismiss(stackId: number, remindAt = Math.floor(Date.now() / 1000)): Promise<void> {
    const { hash } = account;
    const run = this.#run;
    const left = secondsOf(account.remindersByStackId?.[stackId]?.remind_at);
    if (left !== undefined && left <= remindAt) {
      delete account.remindersByStackId[stackId];
      this.#hooks?.handleChange();
    }
    const post = { stack_id: stackId, remind_at: new Date(remindAt * 1000).toISOString(), sync: () => account.sync };
    try {
      const { sync_id } = await callProcedure("reminder_dismiss", post, {
        sync: `reminder ${stackId}`,
        appliesEvents: true,
      });
      if (sync_id) notifyWindowsOf(hash);
    } catch (error) {
      if (codeOf(error) === REQUEST_CANCELED) return;
      console.warn("A reminder could not be dismissed.", error);
      if (!(error instanceof ProcedureError) || error.isFinal) return;
      // Most alerts are answered when a computer has just woken up, and may not have reached the server yet.
      setTimeout(() => run === this.#run && void this.#dismiss(stackId, remindAt), DISMISS_AGAIN);
    }
  }

  /** Closes the alert of a bookmark whose reminder was answered elsewhere. */
  closeQuietly(id: number | string): void {
    const stackId = Number.parseInt(String(id), 10);
    this.#waiting = this.#waiting.filter((waiting) => waiting.stackId !== stackId);
    const entry = this._openDialogs.get(stackId);
    if (!entry) return;
    entry.suppressServerDismiss = true;
    if (entry.dialog) entry.dialog.close();
    else this._openDialogs.delete(stackId);
  }

  /** The reminder of a bookmark now has this time. An alert with an earlier time was answered elsewhere. */
  followReminder(stackId: number, { remind_at }: ReminderRecord): void {
    const time = secondsOf(remind_at) ?? 0;
    const shown = this._openDialogs.get(stackId) ?? this.#waiting.find((waiting) => waiting.stackId === stackId);
    if (shown && time > (shown.remindAt ?? 0)) this.closeQuietly(stackId);
  }
}

async function openBookmark({ parent_id, stack_id }: StackRecord): Promise<void> {
  try {
    await account.proc.search.openStack!({ stack_id, parent_id });
  } catch (error) {
    if (codeOf(error) !== REQUEST_CANCELED) console.error("A bookmark can't be opened from its reminder.", error);
  }
}

/** Shows how long the reminder has been due. */
function followTime(cell: HTMLElement, remindAt: number, closed: AbortSignal): void {
  let timer: ReturnType<typeof setTimeout>;
  const count = () => {
    const seconds = Date.now() / 1000 - remindAt;
    cell.textContent = overdueText(seconds);
    timer = setTimeout(count, seconds < 60 ? 1000 : 60_000);
  };
  count();
  closed.addEventListener("abort", () => clearTimeout(timer));
}

/**
 * The desktop application shows a notification while its window isn't focused. Titles of encrypted accounts aren't
 * passed to it.
 */
function notifyDesktop(stackId: number, remindAt = 0, bookmark: StackRecord | undefined): void {
  const title = isSealedAccount() ? "" : (bookmark?.nickname ?? "");
  globalThis.dovenixDesktop?.showReminder({ key: `${account.hash}:${keyOf(stackId, remindAt)}`, title });
}

export const reminderAlerts = new ReminderAlerts();
