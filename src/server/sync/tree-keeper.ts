/**
 * Keeps the tree in step with the account's log. Events give an item's position among its siblings at the time of the
 * event, so they can only be applied to a tree without local changes. While a move is open, answers therefore wait, and
 * moved items are put back before changes by others are applied.
 */
import { assertMoveKeepsTree, locateStackItem } from "../../../shared/bookmarks/index.ts";
import { isRefused, reloadForRefresh } from "../requests/index.ts";
import { AppState, type MoveTicket, registerUnsaved, type SavedMove, type SyncAnswer } from "../state/index.ts";
import type { AccountSession } from "./account-session.ts";
import { type AnswerOrigin, Answers, hasChangesOfOthers } from "./answers.ts";
import { ApplyQueue } from "./apply-queue.ts";
import { askForEvents } from "./post-to-account.ts";
import { applySavedMoves, restoreTogether } from "./saved-moves.ts";

export class TreeKeeper {
  readonly answers: Answers;
  readonly #session: AccountSession;
  readonly #onOwnChange: () => void;
  readonly #queue: ApplyQueue;
  readonly #tickets = new Set<MoveTicket>();
  /** Resolves when the last ticket has been released. */
  #lastRelease: Promise<void> = Promise.resolve();
  /** Answers that are waiting for the end of a move */
  readonly #held: { answer: SyncAnswer; origin: AnswerOrigin }[] = [];
  /** Callers that wait until everything received has been applied to the tree */
  readonly #waiting: { resolve(): void; reject(error: unknown): void }[] = [];
  /** The right positions of items that a failed move has left elsewhere */
  #misplaced: readonly SavedMove[] | undefined;
  #recovery: Promise<void> | undefined;
  /** The cursor when a recovery failed although it had an answer */
  #stuckAt: number | undefined;
  /** The number of consecutive failed recoveries */
  failedRecoveries = 0;

  /**
   * `onFailure` is called whenever the tree may be behind the server, `onOwnChange` when the server has confirmed a
   * change of this page.
   */
  constructor(session: AccountSession, onFailure: () => void, onOwnChange: () => void) {
    this.#session = session;
    this.#onOwnChange = onOwnChange;
    this.#queue = new ApplyQueue(session, onFailure);
    this.answers = new Answers(session);
    session.left.addEventListener("abort", () => {
      for (const ticket of this.#tickets) ticket.release();
      this.#tickets.clear();
      this.#held.length = this.#waiting.length = 0;
    });
  }

  get needsRecovery(): boolean {
    return this.#queue.needsRecovery;
  }

  get hasOpenMove(): boolean {
    return this.#tickets.size > 0;
  }

  /** Resolves when the move that was started last has ended. */
  get moveEnded(): Promise<void> {
    return this.#lastRelease;
  }

  /** Applies an answer when it is its turn, or keeps it until the open move has ended. */
  async take(answer: SyncAnswer, origin: AnswerOrigin = {}): Promise<void> {
    if (this.answers.rememberOwn(answer)) this.#onOwnChange();
    await this.#step(() => {
      this.#held.push({ answer, origin });
      return this.#applyHeld();
    });
  }

  /** Resolves when all answers received so far have been applied. Rejects if that has to wait for the server. */
  settled(): Promise<void> {
    const settled = new Promise<void>((resolve, reject) => {
      this.#waiting.push({ resolve, reject });
      this.#catchUp().catch(reject);
    });
    return this.#session.whileOpen(settled);
  }

  /** Resolves when the tree is ready for a save. */
  async beforeSave(): Promise<void> {
    await this.#queue.idle();
    try {
      if (this.needsRecovery) await this.recover();
    } catch (cause) {
      this.#session.requireOpen();
      // The cause is marked as handled, so it would not show a notice. But the user has to know that the text wasn't
      // saved.
      throw new Error("The account could not be brought up to date before the save.", { cause });
    }
    this.#session.requireOpen();
  }

  /** Brings the tree up to date with the server. Calls in the meantime return the same promise. */
  recover(): Promise<void> {
    this.#recovery ??= this.#step(() => this.#pull()).finally(() => {
      this.#recovery = undefined;
    });
    // Callers that need the result wait for it themselves; the queue has already reported a failure.
    this.#recovery.catch(() => {});
    return this.#recovery;
  }

  /** Starts a move when the previous one has ended. It checks the moves but doesn't move anything yet. */
  async begin(moves: readonly SavedMove[]): Promise<MoveTicket> {
    const previous = this.#lastRelease;
    const unsaved = new AbortController();
    let release = () => {};
    const released = new Promise<void>((resolve) => {
      release = () => {
        unsaved.abort();
        resolve();
      };
    });
    this.#lastRelease = released;
    // The move may have to wait for others before it is posted, so it counts as unsaved from now on.
    registerUnsaved({ count: () => 1, save: () => released, drop: () => unsaved.abort() }, unsaved.signal);
    let ticket: MoveTicket | undefined;
    try {
      await this.#session.whileOpen(previous);
      await this.beforeSave();
      await this.#step(async () => {
        await this.#bringUpToDate();
        const before = moves.map(({ parent_id, stack_id }) => {
          const tree = AppState.bookmarks.stack!;
          const found = locateStackItem(tree, stack_id, parent_id);
          if (!found) throw new Error(`Item ${stack_id} no longer exists.`);
          assertMoveKeepsTree(tree, found.item, parent_id);
          return { stack_id: found.item.stack_id, parent_id: found.parentId, order_id: found.item.order_id };
        });
        ticket = { moves: moves.map((move) => ({ ...move })), before, release };
        this.#tickets.add(ticket);
      });
      this.#session.requireOpen();
      return ticket!;
    } catch (error) {
      release();
      throw error;
    }
  }

  /** Ends a move with the server's answer. If the server has refused it, the items are moved back and this rejects. */
  async finish(answer: SyncAnswer | undefined, ticket: MoveTicket): Promise<void> {
    if (!this.#isOpen(ticket)) {
      ticket.release();
      return;
    }
    if (!answer || isRefused(answer)) {
      await this.fail(ticket);
      throw new Error(answer?.error || answer?.failure || "The server didn't accept the move.");
    }
    if (this.answers.rememberOwn(answer)) this.#onOwnChange();
    try {
      await this.#step(async () => {
        if (!this.#isOpen(ticket)) return;
        // A single item is already in the place that the events describe, unless they contain changes by others.
        const movesSeveral = ticket.before.length > 1;
        if (answer.updateSync?.length && (movesSeveral || hasChangesOfOthers(answer))) {
          await this.#putBack(ticket.before, !movesSeveral);
        }
        // Most lists already show the result, so the rows are only updated at the end.
        await this.answers.apply(answer, { movesSeveral }).finally(() => {
          const folders = new Set([...ticket.before, ...ticket.moves].map(({ parent_id }) => parent_id));
          if (movesSeveral) AppState.bookmarks.stackMenu?.alignLists?.(folders);
        });
      });
    } catch (error) {
      console.error("Saved move requires sync recovery.", error);
    }
    this.#close(ticket);
    await this.#catchUp();
  }

  /** Ends a move that wasn't saved: moves every item back, and asks the server for what has really happened. */
  fail(ticket: MoveTicket): Promise<void> {
    if (!this.#isOpen(ticket)) {
      ticket.release();
      return Promise.resolve();
    }
    ticket.failure ??= this.#step(async () => {
      if (!this.#isOpen(ticket)) return;
      this.#misplaced = ticket.before;
      this.#tickets.delete(ticket);
      await this.#pull();
    }).finally(() => this.#close(ticket));
    ticket.failure.catch(() => {});
    return ticket.failure;
  }

  #isOpen(ticket: MoveTicket): boolean {
    return this.#session.isOpen && this.#tickets.has(ticket);
  }

  #close(ticket: MoveTicket): void {
    this.#tickets.delete(ticket);
    ticket.release();
  }

  /** Runs a change of the tree when it is its turn, and then resolves `settled` if no events are missing. */
  async #step(work: () => Promise<void>): Promise<void> {
    await this.#queue.run(async () => {
      await work();
      if (this.hasOpenMove || this.needsRecovery || this.#held.length) return;
      for (const { resolve } of this.#waiting.splice(0)) resolve();
    });
  }

  #catchUp(): Promise<void> {
    return this.#step(() => this.#bringUpToDate());
  }

  #bringUpToDate(): Promise<void> {
    return this.needsRecovery ? this.#pull() : this.#applyHeld();
  }

  /** Moves items back to their places. If this fails, it is tried again before anything else is applied. */
  async #putBack(places: readonly SavedMove[], isShown = true): Promise<void> {
    const forceRender = this.#misplaced === places;
    this.#misplaced = places;
    if (places.length < 2) await applySavedMoves(AppState, places, { forceRender });
    else {
      const folders = restoreTogether(AppState, places);
      if (isShown) AppState.bookmarks.stackMenu?.alignLists?.(folders);
    }
    this.#misplaced = undefined;
  }

  async #applyHeld(): Promise<void> {
    if (this.hasOpenMove) return;
    if (this.#misplaced) await this.#putBack(this.#misplaced);
    while (this.#held.length && this.#session.isOpen) {
      const { answer, origin } = this.#held.shift()!;
      await this.answers.apply(answer, origin);
    }
  }

  /** Brings the tree up to date with the server, as part of a step. */
  async #pull(): Promise<void> {
    // The tree is updated when the move ends.
    if (this.hasOpenMove) return;
    try {
      await this.#pullEvents();
      this.failedRecoveries = 0;
      this.#queue.needsRecovery = false;
    } catch (error) {
      this.failedRecoveries++;
      for (const { reject } of this.#waiting.splice(0)) reject(error);
      throw error;
    }
  }

  /**
   * Requests and applies all events after the cursor. If the page fails twice at the same event, it is reloaded because
   * it would never get past it. If there is no answer, it keeps its tree.
   */
  async #pullEvents(): Promise<void> {
    AppState.bookmarks.cancelActiveDrag?.();
    try {
      await this.#applyHeld();
    } catch (error) {
      console.error("Waiting answers could not be applied.", error);
    }
    const answer = await this.#session.whileOpen(askForEvents());
    if (isRefused(answer) || !Array.isArray(answer.updateSync)) throw new Error("The sync events could not be read.");
    try {
      if (this.#misplaced) await this.#putBack(this.#misplaced);
      const last = answer.updateSync.reduce(
        (most, { seq }) => Math.max(most, Number(seq)),
        AppState.bookmarks.sync ?? 0,
      );
      if (!(last >= this.answers.highestSeq)) throw new Error("Bookmark sync recovery is missing known events.");
      await this.answers.apply(answer, { fromPing: true });
    } catch (error) {
      const { sync } = AppState.bookmarks;
      if (this.#stuckAt === sync && this.#session.isOpen) reloadForRefresh();
      this.#stuckAt = sync;
      throw error;
    }
    this.#stuckAt = undefined;
  }
}
