/**
 * Applies the events in the server's answers, in the order of the account's log. The cursor, `sync` of
 * `BookmarksState`, always points to the last event that was applied to the tree.
 */
import type { SyncEvent } from "../../../shared/protocol/index.ts";
import { type NoticeHandle, showSoftMessage } from "../../core/notices/index.ts";
import { currentLanguage, lang } from "../../core/texts/index.ts";
import { isRefreshRequired, reloadForRefresh } from "../requests/index.ts";
import { AppState, announceAccountChange, type SyncAnswer, settingsLoaded } from "../state/index.ts";
import { applyAccountEvent } from "./account-events.ts";
import type { AccountSession } from "./account-session.ts";
import { EncryptionChanges, isEncryptionChange } from "./encryption-changes.ts";
import { EventValues } from "./event-values.ts";
import { ItemEvents, isMove, isRemoval, type NumberedEvent } from "./item-events.ts";
import { applyReminderEvent } from "./reminder-events.ts";

export interface AnswerOrigin {
  fromPing?: boolean;
  /** The ping was sent because the window received the focus */
  fromFocus?: boolean;
}

/** This many consecutive moves or removals are applied together. */
const MANY = 30;

/** The changes that the events of one answer have made */
interface Changes {
  /** All events that were applied, including the page's own */
  events: NumberedEvent[];
  /** Whether this contains more than the page's own edits, which it already shows */
  isNews: boolean;
  /** Whether all changes were made in this page */
  isOwn: boolean;
  /** Items that were changed elsewhere */
  stackIds: Set<number>;
}

const NOTICE_TIME = 4000;

const STRUCTURE: ReadonlySet<unknown> = new Set(["add", "move", "remove"]);

function numberFrom(value: number | string | undefined, least: number): number {
  const number = typeof value === "string" && !/^\d+$/.test(value) ? Number.NaN : Number(value);
  return Number.isSafeInteger(number) && number >= least ? number : Number.NaN;
}

function readNumbers(event: SyncEvent): NumberedEvent {
  return {
    ...event,
    seq: numberFrom(event.seq, 0),
    sync_id: numberFrom(event.sync_id, 1),
    stack_id: Number(event.stack_id) || 0,
    parent_id: Number(event.parent_id) || 0,
  };
}

/** Whether an answer contains changes that are new to this page */
export function hasChangesOfOthers({ sync_id, sync_ids, updateSync }: SyncAnswer): boolean {
  const own = new Set([sync_id, ...(sync_ids ?? [])].map(Number));
  const cursor = AppState.bookmarks.sync ?? 0;
  return (updateSync ?? []).some((event) => Number(event.seq) > cursor && !own.has(Number(event.sync_id)));
}

export class Answers {
  /** The last event in any answer, whether or not it was applied */
  highestSeq = -1;
  /** When an event was last applied, as `performance.now()` */
  lastEventAt = Number.NEGATIVE_INFINITY;
  readonly #session: AccountSession;
  readonly #values = new EventValues();
  readonly #items: ItemEvents;
  readonly #encryption: EncryptionChanges;
  /** Events that this page has caused but not applied yet */
  readonly #own = new Set<number>();
  readonly #failed = new Set<number>();
  #toast: NoticeHandle | undefined;

  constructor(session: AccountSession) {
    this.#session = session;
    this.#items = new ItemEvents(session, this.#values);
    this.#encryption = new EncryptionChanges(session);
    session.left.addEventListener("abort", () => this.#toast?.hide());
  }

  /** Remembers which events this page has caused. Returns whether there are any. */
  rememberOwn({ sync_id, sync_ids }: SyncAnswer): boolean {
    const ids = [sync_id, ...(sync_ids ?? [])].filter((id) => id !== undefined);
    for (const id of ids) this.#own.add(Number(id));
    return ids.length > 0;
  }

  /** Applies an answer. Throws at the first event that can't be applied; the earlier ones stay applied. */
  async apply(
    answer: SyncAnswer,
    { fromPing = false, fromFocus = false, movesSeveral = false }: AnswerOrigin & { movesSeveral?: boolean } = {},
  ): Promise<void> {
    const state = AppState.bookmarks;
    // Without a cursor, the account is still loading, and its tree will be newer than this answer.
    if (!this.#session.isOpen || state.sync === undefined) return;
    if (isRefreshRequired(answer)) {
      reloadForRefresh();
      return;
    }
    if (answer.conversion && answer.conversion["phase"] !== "done") {
      // Keep the record from loading the account: it describes the conversion's progress in this page's tree.
      if (state.conversion?.id !== answer.conversion.id) state.conversion = answer.conversion;
      // Not awaited, because it takes as long as there are items, and its end arrives here.
      void announceAccountChange("encryption", { step: "converting" }, false);
      return;
    }
    if (fromPing) this.#applyDisplaySettings(answer);

    const events = (answer.updateSync ?? []).map(readNumbers).sort((one, other) => one.seq - other.seq);
    for (const { seq } of events) if (seq > this.highestSeq) this.highestSeq = seq;
    const changes: Changes = { events: [], isNews: false, isOwn: true, stackIds: new Set() };
    try {
      const news = events.filter((event) => event.seq > state.sync! && !this.#own.has(event.sync_id));
      await this.#encryption.follow(news);
      for (let next = 0; next < events.length; ) {
        if (!this.#session.isOpen) return;
        const passed = this.#applyTogether(events, next, changes, movesSeveral ? 2 : MANY);
        if (passed) next += passed;
        else await this.#pass(events[next++]!, changes);
      }
    } finally {
      if (this.#session.isOpen && changes.events.length) await this.#announce(changes);
    }
    if (!this.#session.isOpen) return;
    if (fromPing) await announceAccountChange("documents", { stackIds: answer.changed_documents ?? [] }, false);
    if (fromFocus && !state.isImporting) this.#showChangeCount(changes.stackIds.size);
  }

  /** Tells a returning user how many items have changed. */
  #showChangeCount(count: number): void {
    if (!count) return;
    const text =
      count === 1
        ? lang("[[1 item changed in another window =sytoa1]]")
        : lang("[[{count} items changed in other windows =sytoa2]]").replace(
            "{count}",
            count.toLocaleString(currentLanguage()),
          );
    this.#toast = showSoftMessage(text, undefined, NOTICE_TIME);
  }

  #applyDisplaySettings({ settings }: SyncAnswer): void {
    const state = AppState.bookmarks;
    if (!settings || state.layout !== "public" || !state.featureFlags?.["themeSystem"] || !state.settings) return;
    const { display, themes } = settings;
    const groups = { ...(display && { display }), ...(themes && { themes }) };
    Object.assign(state.settings, groups);
    // Choices of this page still override the settings.
    settingsLoaded(Object.keys(groups));
    state.applyPublicDisplaySettings?.();
  }

  /**
   * Applies consecutive moves or removals together, if there are at least `least` of them. Returns how many there were.
   */
  #applyTogether(events: readonly NumberedEvent[], start: number, changes: Changes, least: number): number {
    const next = AppState.bookmarks.sync! + 1;
    const isAlike = events[start] && isRemoval(events[start]) ? isRemoval : isMove;
    const isInRow = (event: NumberedEvent | undefined, index: number) =>
      event?.seq === next + index && isAlike(event) && event.sync_id > 0 && !this.#failed.has(event.sync_id);
    let count = 0;
    while (isInRow(events[start + count], count)) count++;
    if (count < least) return 0;
    const passed = events.slice(start, start + count);
    // A drag that ends now returns its row to the old place, from where the changes can move it.
    for (const event of passed) {
      if (!this.#own.has(event.sync_id)) AppState.bookmarks.forwardSyncEventToDrag?.(event);
    }
    passed.length = isAlike === isMove ? this.#items.applyMoves(passed) : this.#items.applyRemovals(passed);
    for (const event of passed) this.#markPassed(event, changes);
    return passed.length;
  }

  async #pass(event: NumberedEvent, changes: Changes): Promise<void> {
    const state = AppState.bookmarks;
    const { seq, sync_id: id } = event;
    if (Number.isNaN(id) || Number.isNaN(seq)) throw new Error("A sync event has no valid number.");
    if (seq > state.sync! + 1) throw new Error(`The sync events between ${state.sync} and ${seq} are missing.`);
    const isOwn = this.#own.has(id);
    if (seq <= state.sync!) {
      this.#own.delete(id);
      return;
    }
    try {
      await this.#dispatch(event, isOwn);
    } catch (error) {
      this.#failed.add(id);
      throw error;
    }
    if (this.#session.isOpen) this.#markPassed(event, changes);
  }

  /** Moves the cursor past an event that was applied. */
  #markPassed(event: NumberedEvent, changes: Changes): void {
    const { seq, stack_id, sync_id: id } = event;
    const isOwn = this.#own.delete(id);
    this.#failed.delete(id);
    AppState.bookmarks.sync = seq;
    changes.events.push(event);
    if (event.table === "stack" && !(isOwn && event.event_action === "edit")) changes.isNews = true;
    if (isOwn) return;
    changes.isOwn = false;
    this.lastEventAt = performance.now();
    if (event.table === "stack" && stack_id > 0) changes.stackIds.add(stack_id);
  }

  async #dispatch(event: NumberedEvent, isOwn: boolean): Promise<void> {
    if (isEncryptionChange(event)) return;
    // The page's own additions and moves aren't news for a drag.
    if (!isOwn || event.event_action === "remove") AppState.bookmarks.forwardSyncEventToDrag?.(event);
    if (event.event_action === "reminder") {
      if (!isOwn) await applyReminderEvent(event, event.stack_id);
    } else if (event.table === "stack") {
      await this.#items.apply(event, { isOwn, isRepeat: this.#failed.has(event.sync_id) });
    } else {
      await applyAccountEvent(event, isOwn);
    }
  }

  /** Announces the changed items. */
  async #announce({ events, isNews, isOwn }: Changes): Promise<void> {
    const ofItems = events.filter((event) => event.table === "stack");
    const structureChanged = ofItems.some((event) => STRUCTURE.has(event.event_action));
    await announceAccountChange("items", { events, isNews, structureChanged }, isOwn);
    if (!ofItems.length || !this.#session.isOpen) return;
    AppState.bookmarks.refreshLeftBar?.();
    window.dispatchEvent(new CustomEvent("dovenix-bookmark-tree-change", { detail: { structureChanged } }));
  }
}
