/**
 * Regularly asks the server for changes, and also when the window gets the focus. A window in the foreground asks more
 * often.
 */
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { localStorageArea } from "../../core/storage/index.ts";
import { AppState, type SyncAnswer, type SyncEngine } from "../state/index.ts";
import type { AccountSession } from "./account-session.ts";
import { askForEvents } from "./post-to-account.ts";
import type { TreeKeeper } from "./tree-keeper.ts";
import type { WebDataWatchQueue } from "./web-data-watch-queue.ts";

/** Writing this entry makes the account's other windows ask immediately. */
const CROSS_TAB_KEY = "dovenix-sync-ping";

const IN_FRONT = 30_000;
const AFTER_CHANGES = 60_000;
const BEHIND = 300_000;
/** For this long after a change, a window in the background still asks more often. */
const ACTIVE_TIME = 120_000;
const THROTTLE = 3000;
/** Other windows are notified at most once in this time. */
const NOTIFY_INTERVAL = 1000;
/** The delay before an outdated tree is recovered; it doubles with each failure. */
const REPAIR = 3000;

export class Pings {
  readonly #session: AccountSession;
  readonly #tree: TreeKeeper;
  readonly #watched: WebDataWatchQueue;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #lastPingAt = performance.now();
  #isListening = false;
  #isUnderWay = false;
  #isFromFocus = false;
  /** Requested while a ping was under way, whose answer may be too old */
  #next: { from_focus: boolean } | undefined;
  #isApplyingProgress = false;
  #notifiedAt = Number.NEGATIVE_INFINITY;
  #willNotify = false;
  /** The number of related changes in progress, and whether other windows have to be notified afterwards */
  #together = 0;
  #notifiesLater = false;

  constructor(session: AccountSession, tree: TreeKeeper, watched: WebDataWatchQueue) {
    this.#session = session;
    this.#tree = tree;
    this.#watched = watched;
    session.left.addEventListener("abort", () => clearTimeout(this.#timer));
  }

  start(): void {
    if (!this.#session.isOpen) return;
    if (!this.#isListening) {
      this.#isListening = true;
      const signal = this.#session.left;
      window.addEventListener("storage", (event) => this.#handleOtherWindow(event), { signal });
      window.addEventListener("blur", () => this.schedule(false), { signal });
      document.addEventListener("visibilitychange", () => document.hidden && this.schedule(false), { signal });
    }
    this.schedule();
  }

  /** Implements `pingUpdate` of the sync engine. */
  async send({ force = false, from_focus = false }: Parameters<SyncEngine["pingUpdate"]>[0] = {}): Promise<void> {
    // The answer would have to wait anyway. And a long sort logs more events than a page can receive without reloading.
    if (this.#tree.hasOpenMove) await this.#tree.moveEnded;
    if (!this.#session.isOpen || AppState.bookmarks.sync === undefined) return;
    if (this.#tree.needsRecovery) {
      await this.#tree.recover().catch(logUnlessCanceled);
      return;
    }
    const now = performance.now();
    const last = Math.max(this.#lastPingAt, this.#tree.answers.lastEventAt);
    if (!force && !from_focus && now - last < THROTTLE) return;
    if (this.#isUnderWay) {
      this.#isFromFocus ||= from_focus;
      if (force || from_focus) this.#next = { from_focus: from_focus || this.#next?.from_focus === true };
      return;
    }

    clearTimeout(this.#timer);
    this.#lastPingAt = now;
    this.#isUnderWay = true;
    this.#isFromFocus = from_focus;
    const { settings } = AppState.bookmarks;
    let answer: SyncAnswer | undefined;
    try {
      answer = await askForEvents(this.#fields());
    } catch (error) {
      logUnlessCanceled(error);
      if (this.#next) this.#next.from_focus = false;
    }
    const fromFocus = this.#isFromFocus;
    this.#isUnderWay = this.#isFromFocus = false;
    // An administrator's choice has brought newer settings since.
    if (answer && settings !== AppState.bookmarks.settings) delete answer.settings;
    if (answer) await this.#take(answer, fromFocus);
    this.schedule();
    if (!answer || !this.#next || !this.#session.isOpen) return;
    const { from_focus: nextFromFocus } = this.#next;
    this.#next = undefined;
    await this.send({ force: true, from_focus: nextFromFocus });
  }

  #fields(): Parameters<typeof askForEvents>[0] {
    const { featureFlags, layout, privateOpenTextDocuments } = AppState.bookmarks;
    const documents = privateOpenTextDocuments?.() ?? [];
    const links = this.#watched.due();
    return {
      ...(layout === "public" && featureFlags?.["themeSystem"] && { public_theme: 1 }),
      ...(this.#isFromFocus && { from_focus: 1 }),
      ...(documents.length && { document_watch: JSON.stringify(documents) }),
      ...(links.length && { proxy_watch: JSON.stringify(links) }),
    };
  }

  async #take(answer: SyncAnswer, fromFocus: boolean): Promise<void> {
    try {
      await this.#tree.take(answer, { fromPing: true, fromFocus });
    } catch (error) {
      console.error("Bookmark sync could not be applied.", error);
      await this.#tree.recover().catch(logUnlessCanceled);
      return;
    }
    const { proxy_progress: progress } = answer;
    if (!progress?.length || this.#tree.hasOpenMove || this.#isApplyingProgress || !this.#session.isOpen) return;
    this.#isApplyingProgress = true;
    try {
      await this.#watched.applyProgress(progress);
    } catch (error) {
      console.error("Proxy progress application failed.", error);
    }
    this.#isApplyingProgress = false;
  }

  /** Schedules the next ping, replacing the scheduled one. */
  schedule(isInFront = document.hasFocus() && !document.hidden): void {
    clearTimeout(this.#timer);
    if (!this.#session.isOpen) return;
    const { answers, failedRecoveries, needsRecovery } = this.#tree;
    const sinceChange = performance.now() - answers.lastEventAt;
    const usual = isInFront ? IN_FRONT : sinceChange < ACTIVE_TIME ? AFTER_CHANGES : BEHIND;
    const delay = needsRecovery ? Math.min(usual, REPAIR * 2 ** failedRecoveries) : usual;
    this.#timer = setTimeout(() => {
      // Do this first, because not every call sends a ping.
      this.schedule();
      void this.send();
    }, delay);
  }

  /** Makes the account's other windows on this device ask for changes. Calls that follow too quickly are combined. */
  notifyOtherWindows(): void {
    if (this.#together) this.#notifiesLater = true;
    if (this.#willNotify || this.#together) return;
    this.#willNotify = true;
    const { hash } = AppState.bookmarks;
    setTimeout(
      () => {
        this.#willNotify = false;
        this.#notifiedAt = performance.now();
        notifyWindowsOf(hash ?? "");
      },
      this.#notifiedAt + NOTIFY_INTERVAL - performance.now(),
    );
  }

  /** Implements `notifyAfter` of the sync engine. */
  notifyAfter(changes: Promise<unknown>): void {
    this.#together++;
    const end = () => {
      this.#together--;
      if (this.#together || !this.#notifiesLater) return;
      this.#notifiesLater = false;
      this.notifyOtherWindows();
    };
    changes.then(end, end);
  }

  #handleOtherWindow({ key, newValue }: StorageEvent): void {
    if (key !== CROSS_TAB_KEY || !newValue) return;
    try {
      const { hash } = JSON.parse(newValue) as { hash?: unknown };
      if (hash === AppState.bookmarks.hash) void this.send({ force: true });
    } catch (error) {
      console.warn("Could not parse cross-tab sync ping.", error);
    }
  }
}

/** Makes the windows of an account on this device ask for changes. */
export function notifyWindowsOf(accountHash: string): void {
  // Removing the entry again allows the same value to be sent next time.
  localStorageArea
    .set(CROSS_TAB_KEY, JSON.stringify({ hash: accountHash }))
    .then(() => localStorageArea.remove(CROSS_TAB_KEY))
    .catch(localStorageArea.handleError);
}

function logUnlessCanceled(error: unknown): void {
  if (codeOf(error) !== REQUEST_CANCELED) console.error("The account could not be brought up to date.", error);
}
