/**
 * Saves what the user types in a text of an item, such as its title or notes, and shows what others write there. Notes
 * and descriptions are merged, as `SharedText` explains; in all other texts, the latest edit wins.
 *
 * A saver exists until the server has confirmed everything. If the server can't be reached, it tries again by itself;
 * if the server refuses a text, it tries again with the next edit or flush.
 */
import { validateBookmarkField } from "../../shared/bookmarks/index.ts";
import { mergeTextVersions } from "../../shared/language/index.ts";
import { ENCRYPTION_CHANGED, type SyncEvent } from "../../shared/protocol/index.ts";
import { reportCaughtError } from "../core/error-reports/index.ts";
import { codeOf } from "../core/errors/index.ts";
import { hard_message } from "../core/notices/index.ts";
import { q } from "../core/q/index.ts";
import { lang } from "../core/texts/index.ts";
import { isOffline, ProcedureError, WriteRefused } from "../server/requests/index.ts";
import { AppState, isEncryptionProcessing, retrySavesLater, STORE_DELAY } from "../server/state/index.ts";
import type { ItemField } from "./item-field.ts";
import { postText } from "./post-text.ts";
import { type MergeTexts, SharedText, type TextState } from "./shared-text.ts";
import { EditStorage } from "./stored-edits.ts";

const SAVE_DELAY = 1000;

/** The savers of the open account, by the key of their text. There is at most one for each text. */
export const textSavers = new Map<string, TextSaver>();

export class TextSaver {
  /** The field in which the text was last edited */
  #field: ItemField;
  readonly #text: SharedText;
  readonly #storage: EditStorage;
  readonly #ended = new AbortController();
  #timer: number | undefined;
  #storeTimer: number | undefined;
  #running: Promise<void> | undefined;
  /** The text that the server must have before the current save ends */
  #requested = "";
  /** The server has refused the text. */
  #isRejected = false;
  /** The text couldn't be sent in time. Until the user types again, others' edits count as newer. */
  #isStale = false;
  /** The user knows that the server can't be reached. The text is sent again, so further failures are silent. */
  #isReported = false;
  /** The user knows that the text is too long. */
  #isTooLongReported = false;
  /** The account accepts no saves at the moment: its next start saves what is stored on the device. */
  #isPostponed = false;

  /** `stored` is an edit that another page has left on the device, with its storage key. */
  constructor(field: ItemField, stored?: { state: TextState; key: string }) {
    const { key, known, latest, shown } = field;
    this.#field = field;
    field.saver = this;
    this.#text = new SharedText(stored?.state ?? { base: shown, known, text: shown }, this.#mergeTexts);
    this.#storage = new EditStorage(key, this.#ended.signal, stored);
    this.#isStale = stored !== undefined;
    textSavers.set(key, this);
    // The bookmark tree may have a newer text than the field.
    if (latest !== undefined) this.#text.receive([{ seq: AppState.bookmarks.sync ?? 0, text: latest }]);
  }

  /** Merges notes and descriptions. Of other texts, returns the latest version. */
  readonly #mergeTexts: MergeTexts = (before, ours, theirs, positions) => {
    if (this.#field.mergesEdits) return mergeTextVersions(before, ours, theirs, positions);
    const isOurs = this.#isStale ? theirs === before : ours !== before;
    return { text: isOurs ? ours : theirs, positions: [] };
  };

  /** The last text that the server is known to have */
  get confirmed(): string {
    return this.#text.base;
  }

  /** Whether the page may close before the text is saved, because the account's next start will save it */
  get isStored(): boolean {
    return this.#isPostponed && this.#storage.text === this.#text.text;
  }

  get isUnsaved(): boolean {
    return this.#running !== undefined || !this.#text.isSaved || this.#field.value !== this.#text.base;
  }

  /** Aborts when everything is saved, or when this page no longer takes care of the text. */
  get ended(): AbortSignal {
    return this.#ended.signal;
  }

  /** Whether this saver is responsible for what is typed in the field */
  isFor(field: ItemField): boolean {
    return this.#field === field && !this.ended.aborted;
  }

  /** Continues in another field for the same text, and merges what was typed there. */
  attachTo(field: ItemField): void {
    if (field === this.#field) return;
    // The other field may not show the latest edits of others yet.
    const { positions, text } = this.#mergeTexts(field.shown, field.value, this.#text.text, field.selection);
    this.#field.markSaved(this.#field.value);
    this.#field = field;
    field.saver = this;
    field.setText(text, positions);
  }

  /** Continues in a new field that shows the same text, if the previous field has been removed from the page. */
  reattachTo(field: ItemField): void {
    if (this.#field.element.isConnected || field.value !== this.#text.text) return;
    this.attachTo(field);
    this.#saveSoon();
  }

  /** Shows an edit in the rest of the page, and saves it after a delay. */
  handleInput(): void {
    // Also while an input method is composing, so that others' edits are merged as soon as it has finished.
    this.#saveSoon();
    if (this.#field.isComposing) return;
    // Earlier edits won't be saved either, so the page must no longer show them.
    if (this.#field.checkIsInvalid()) {
      this.revert();
      return;
    }
    const { value } = this.#field;
    if (value !== this.#text.text) this.#isStale = false;
    this.#isRejected = false;
    this.#text.text = value;
    this.#merge();
    // The page may be closed without asking, and the program may be killed at any time.
    this.#storeTimer ??= q.delay(STORE_DELAY, () => {
      this.#storeTimer = undefined;
      if (!this.#text.isSaved && !this.#isRejected) void this.#store();
    });
  }

  #saveSoon(): void {
    q.clear(this.#timer);
    // A failure has already been reported to the user.
    this.#timer = q.delay(SAVE_DELAY, () => void this.save()?.catch(() => {}));
  }

  /** Receives new events of the account, and merges those that have changed the text. */
  async handleEvents(events: readonly SyncEvent[]): Promise<void> {
    const { name, record, stackId } = this.#field;
    const security = AppState.security!;
    // Don't show a plain text in an item that is still encrypted. It could no longer be decrypted then.
    if (!record || !(await security.decryptStack(record))) return;
    const updates = events.map(async ({ event_action, key, seq, stack_id, table, value }) => {
      const isThisText = table === "stack" && Number(stack_id) === stackId && event_action === "edit" && key === name;
      const text = isThisText ? await security.decryptValueForStack(value, record) : undefined;
      return { seq: Number(seq), text: typeof text === "string" ? this.#field.normalize(text) : undefined };
    });
    this.#text.receive(await Promise.all(updates));
    this.#merge();
  }

  /** Merges others' edits into the field, unless an input method is composing there. */
  #merge(): void {
    if (this.#field.isComposing || this.ended.aborted) return;
    const selection = this.#text.merge(this.#field.selection);
    // The sync engine may have put the server's text there. A field opened with that would lack the unsaved edits.
    this.#field.showInPage(this.#text.text);
    this.#field.setText(this.#text.text, selection);
  }

  /** Saves the text now. Returns the save under way, or undefined if there is nothing to save. */
  save({ reportsFailure = true } = {}): Promise<void> | undefined {
    this.#merge();
    q.clear(this.#timer);
    if (this.#field.isComposing) {
      this.#saveSoon();
      return this.#running;
    }
    this.#requested = this.#text.text;
    if (this.#running) return this.#running;
    const { name, record } = this.#field;
    if (!name) reportCaughtError("A field that saves itself has no name.");
    if (!name || !record) this.drop();
    if (this.#endIfSaved() || this.ended.aborted) return undefined;
    if (this.#isTooLong) {
      this.#keepTooLong();
      return undefined;
    }
    this.#isTooLongReported = false;
    const run = this.#run(reportsFailure && !this.#isReported);
    const end = () => {
      this.#running = undefined;
      this.#endIfSaved();
    };
    this.#running = run;
    run.then(end, end);
    return run;
  }

  /** Whether the text can't be saved, because others have added to it at the same time */
  get #isTooLong(): boolean {
    return validateBookmarkField(this.#field.name, this.#text.text) !== null;
  }

  /** Keeps the text on the device until the user has shortened it. */
  #keepTooLong(): void {
    if (!this.isStored) void this.postpone();
    if (this.#isTooLongReported) return;
    this.#isTooLongReported = true;
    const text = lang(
      "[[The text in “$1” is too long to be saved, because it was also edited elsewhere. Please shorten it. =bktlng]]",
    ).replace("$1", () => this.#field.record?.nickname ?? "");
    hard_message(text, { priority: "P0", category: "bookmark-save" });
  }

  /** Sends saves, and merges others' edits in between, until the server has the requested text. */
  async #run(reportsFailure: boolean): Promise<void> {
    const text = this.#text;
    this.#isPostponed = false;
    try {
      for (let isDone = false; !isDone; ) {
        const { known } = text;
        const saved = await this.#send(reportsFailure);
        this.#merge();
        // Others' edits can't be merged until all saves of earlier windows are answered.
        const hasRequested = saved === this.#requested && !text.saves.length;
        isDone = text.isSaved || hasRequested || this.#field.isComposing || this.ended.aborted;
        if (!isDone && this.#isTooLong) {
          this.#keepTooLong();
          isDone = true;
        }
        // The newer text hasn't been received yet, for example because the sync engine waits while a row is being
        // moved.
        if (!isDone && saved === undefined && known === text.known && !text.saves.length) {
          // If the log no longer contains it, the page is reloaded, and merges both texts then.
          await this.postpone();
          throw new ProcedureError("The server has a newer text, which hasn't been received yet.", 0, "");
        }
      }
      this.#isReported = false;
    } catch (error) {
      this.#handleFailure(error, reportsFailure);
      throw error;
    }
  }

  /** Sends one save. Returns its text, or undefined if the server hasn't applied it because of newer edits. */
  async #send(reportsFailure: boolean): Promise<string | undefined> {
    // The server would refuse the save, and the request might first wait for a tree that can't be updated now.
    if (isEncryptionProcessing(AppState.bookmarks)) {
      throw new WriteRefused({ success: "false", code: ENCRYPTION_CHANGED, error: "The account is being converted." });
    }
    // A save can't be changed once it's sent. Wait for the network, so that it includes everything typed until then, and
    // doesn't replace a title that others have written in the meantime.
    if (isOffline()) throw new ProcedureError("There is no network.", 0, "");
    if (!this.#text.saves.length) this.#requested = this.#text.text;
    const { id, text } = this.#text.send();
    // A window that restores the stored text has to know about the save under way. Don't wait for this, because the
    // account may be closed at any time.
    if (this.#storage.text !== undefined) void this.#store();
    const known = this.#field.mergesEdits || this.#isStale ? this.#text.known : undefined;
    try {
      const seq = await postText(this.#field, { id, known, text }, { reportsFailure });
      if (seq === undefined) this.#text.reject();
      else this.#text.acknowledge(seq);
      return seq === undefined ? undefined : text;
    } catch (error) {
      if (error instanceof ProcedureError && error.isFinal) {
        // The server would refuse the same text under another ID, too.
        this.#text.saves = [];
        // It may accept what has been typed since.
        if (this.#text.text !== text) this.#saveSoon();
      }
      throw error;
    }
  }

  #handleFailure(error: unknown, reportsFailure: boolean): void {
    const isConverted = codeOf(error) === ENCRYPTION_CHANGED;
    this.#isRejected = !isConverted && (!(error instanceof ProcedureError) || error.isFinal);
    if (isConverted) void this.postpone();
    else if (!this.#isRejected) {
      this.#isStale ||= this.#text.text === this.#requested;
      // Without a network, the request hasn't reported a failure.
      if (reportsFailure && !isOffline()) this.#isReported = true;
      retrySavesLater();
    }
    // The next start must not send a refused text again. The item may have been deleted, so ask for new events. Not
    // during a conversion, which waits for this save.
    if (error instanceof WriteRefused && !isConverted) {
      this.#storage.clear();
      void AppState.bookmarks.proc?.sync.pingUpdate?.({ force: true });
    }
  }

  /** Saves the text without a request from the user, so failures aren't reported. */
  async saveInBackground(): Promise<void> {
    // The server would refuse the same text again. If the item is gone, `save` ends this saver.
    if (!this.#isRejected || !this.#field.record) await this.save({ reportsFailure: false })?.catch(() => {});
  }

  async #store(): Promise<void> {
    const { name, stackId } = this.#field;
    const { base, known, nextId, saves, text } = this.#text;
    const edit = { stackId, name, base, known, nextId, saves, text };
    // The account may be encrypted by the time a postponed text is saved.
    await this.#storage.store(edit, { isSealed: this.#isPostponed });
  }

  /** Leaves the text to the account's next start, because saving isn't possible now or the user has been signed out. */
  postpone(): Promise<void> {
    this.#isPostponed = true;
    return this.#store();
  }

  /** Discards edits that aren't being saved yet. A save under way continues, and is repeated if it fails. */
  revert(): void {
    const { base, saves, text } = this.#text;
    if (this.ended.aborted || this.#isTooLong || (this.#running && text === this.#requested)) return;
    q.clear(this.#timer);
    this.#text.text = saves.at(-1)?.text ?? base;
    this.#field.showInPage(this.#text.text);
    // While an input method is composing, this saver can't end yet.
    if (!this.#endIfSaved() && this.#field.isComposing) this.#saveSoon();
  }

  /** Stops saving, and discards the text unless the account's next start will save it. */
  drop(): void {
    if (this.isStored) this.#end();
    else this.discard();
  }

  /** Called when the account is closed. Its next start finishes saves that have no answer yet. */
  leave(): void {
    // Writing the same again would make the page ask whether it may close.
    if (!this.#isRejected && !this.isStored) void this.postpone();
    this.drop();
  }

  /** Stops saving, and removes the text from the device. */
  discard(): void {
    this.#storage.clear();
    this.#end();
  }

  #end(): void {
    q.clear(this.#timer);
    this.#ended.abort();
    if (textSavers.get(this.#field.key) === this) textSavers.delete(this.#field.key);
  }

  #endIfSaved(): boolean {
    const { base, isSaved, known } = this.#text;
    if (!isSaved || this.#field.isComposing) return false;
    if (!this.ended.aborted) Object.assign(this.#field, { shown: base, known });
    this.discard();
    if (this.#field.value === base) this.#field.element.dispatchEvent(new Event("dovenix-field-saved"));
    return true;
  }
}
