/**
 * Brings to the server what people have typed in an item's text, and takes in what others have written there. It lives for as long as
 * there is something that the server hasn't confirmed: it tries again by itself when the server couldn't be reached, and with a later edit
 * or flush when it has refused.
 */
import { validateBookmarkField } from "../../shared/bookmarks/index.ts";
import { mergeTextVersions } from "../../shared/language/index.ts";
import { ENCRYPTION_CHANGED, type SyncEvent } from "../../shared/protocol/index.ts";
import { reportCaughtError } from "../core/error-reports/index.ts";
import { canceledRequestError, codeOf } from "../core/errors/index.ts";
import { q } from "../core/q/index.ts";
import { isOffline, ProcedureError, WriteRefused } from "../server/requests/index.ts";
import { AppState, isEncryptionProcessing, retrySavesLater, STORE_AFTER } from "../server/state/index.ts";
import type { ItemField } from "./item-field.ts";
import { EditPlace } from "./kept-edits.ts";
import { postText } from "./post-text.ts";
import { type Join, SharedText, type Writing } from "./shared-text.ts";

const SAVE_DELAY = 1000;

/** Those of the open account, one for each text, by its key. */
export const textSavers = new Map<string, TextSaver>();

export class TextSaver {
  /** Where somebody has typed last. */
  #field: ItemField;
  readonly #text: SharedText;
  readonly #place: EditPlace;
  readonly #ended = new AbortController();
  #timer: number | undefined;
  #keepTimer: number | undefined;
  #running: Promise<void> | undefined;
  /** What somebody has asked to save. */
  #wanted = "";
  #isRefused = false;
  /** The words got stuck on their way. Until somebody types again, those of others are newer. */
  #isOld = false;
  /** People know that these words haven't reached the server. They go out again by themselves, also whenever the page is left. */
  #told: string | undefined;
  /** The page may go without what lies on the device: the account takes none for now. */
  #mayWait = false;

  /** With `left`, it goes on with an edit that lies on the device. */
  constructor(field: ItemField, left?: { writing: Writing; key: string }) {
    const { key, known, latest, shown } = field;
    this.#field = field;
    field.saver = this;
    this.#text = new SharedText(left?.writing ?? { base: shown, known, text: shown }, this.#join);
    this.#place = new EditPlace(key, this.#ended.signal, left);
    this.#isOld = left !== undefined;
    textSavers.set(key, this);
    // The field may lag behind the tree.
    if (latest !== undefined) this.#text.hear([{ seq: AppState.bookmarks.sync ?? 0, text: latest }]);
  }

  /** Of short texts, the last one stays. */
  readonly #join: Join = (before, ours, theirs, places) => {
    if (this.#field.hasRoom) return mergeTextVersions(before, ours, theirs, places);
    const isOurs = this.#isOld ? theirs === before : ours !== before;
    return { text: isOurs ? ours : theirs, places: [] };
  };

  /** The last text that the server has. */
  get confirmed(): string {
    return this.#text.base;
  }

  /** Whether the page may go without the words. */
  get isKept(): boolean {
    return this.#mayWait && this.#place.text === this.#text.text;
  }

  get isUnsaved(): boolean {
    return this.#running !== undefined || !this.#text.isSaved || this.#field.value !== this.#text.base;
  }

  /** Aborted when nothing is left to save, or nobody in this page cares for it any more. */
  get ended(): AbortSignal {
    return this.#ended.signal;
  }

  /** Whether what is typed in a field gets saved here. */
  isFor(field: ItemField): boolean {
    return this.#field === field && !this.ended.aborted;
  }

  /** Goes on in another field of the same text, with what was typed there. */
  moveTo(field: ItemField): void {
    if (field === this.#field) return;
    // It may not have shown yet what others have written here.
    const { places, text } = this.#join(field.shown, field.value, this.#text.text, field.places);
    this.#field.take(this.#field.value);
    this.#field = field;
    field.saver = this;
    field.write(text, places);
  }

  /** Goes on in a field that shows the same words, if the one in which they were typed has left the page. */
  offer(field: ItemField): void {
    if (this.#field.element.isConnected || field.value !== this.#text.text) return;
    this.moveTo(field);
    this.#saveSoon();
  }

  /** Shows an edit in the page, and saves it in a while. */
  edit(): void {
    // Who composes has to hear of others, too.
    this.#saveSoon();
    if (this.#field.isComposing) return;
    // What stood there a moment ago isn't saved any more, and the page mustn't go on showing it.
    if (this.#field.checkIsInvalid()) {
      this.giveUp();
      return;
    }
    const { value } = this.#field;
    if (value !== this.#text.text) this.#isOld = false;
    this.#isRefused = false;
    this.#text.text = value;
    this.#catchUp();
    // Nobody is asked when the program is killed, or its battery is empty.
    this.#keepTimer ??= q.delay(SAVE_DELAY + STORE_AFTER, () => {
      this.#keepTimer = undefined;
      if (!this.#text.isSaved && !this.#isRefused) void this.#keep();
    });
  }

  #saveSoon(): void {
    q.clear(this.#timer);
    // The request path has told people of a failure.
    this.#timer = q.delay(SAVE_DELAY, () => void this.save()?.catch(() => {}));
  }

  /** Learns what has become of the text on the server. */
  async hear(events: readonly SyncEvent[]): Promise<void> {
    const { name, record, stackId } = this.#field;
    const security = AppState.security!;
    // With an open text among its sealed ones, the item would stay shut.
    if (!record || !(await security.decryptStack(record))) return;
    const heard = events.map(async ({ event_action, key, seq, stack_id, table, value }) => {
      const isHere = table === "stack" && Number(stack_id) === stackId && event_action === "edit" && key === name;
      const text = isHere ? await security.decryptValueForStack(value, record) : undefined;
      return { seq: Number(seq), text: typeof text === "string" ? this.#field.asShown(text) : undefined };
    });
    this.#text.hear(await Promise.all(heard));
    this.#catchUp();
  }

  /** Takes the words of others into the field, unless somebody composes there. */
  #catchUp(): void {
    if (this.#field.isComposing || this.ended.aborted) return;
    const places = this.#text.catchUp(this.#field.places);
    // Older words may have come back there. Whoever opened those would go on without the rest.
    this.#field.showInPage(this.#text.text);
    this.#field.write(this.#text.text, places);
  }

  /** Saves what isn't saved yet. Answers the save that is under way. */
  save({ tells = true } = {}): Promise<void> | undefined {
    this.#catchUp();
    q.clear(this.#timer);
    if (this.#field.isComposing) {
      this.#saveSoon();
      return this.#running;
    }
    this.#wanted = this.#text.text;
    if (this.#running) return this.#running;
    const { name, record } = this.#field;
    if (!name) reportCaughtError("A field that saves itself has no name.");
    if (!name || !record) this.drop();
    if (this.#endIfSaved() || this.ended.aborted || validateBookmarkField(name, this.#wanted)) return undefined;
    const run = this.#run(tells && this.#wanted !== this.#told);
    const end = () => {
      this.#running = undefined;
      this.#endIfSaved();
    };
    this.#running = run;
    run.then(end, end);
    return run;
  }

  /** Saves until the server has what was wanted. */
  async #run(tells: boolean): Promise<void> {
    const text = this.#text;
    this.#mayWait = false;
    try {
      for (let isOver = false; !isOver; ) {
        const { known } = text;
        const saved = await this.#send(tells);
        this.#catchUp();
        isOver = text.isSaved || saved === this.#wanted || this.#field.isComposing || this.ended.aborted;
        // What others have written can't be taken in yet, such as while a row is being moved.
        if (!isOver && saved === undefined && known === text.known)
          throw new ProcedureError("The text is newer.", 0, "");
      }
      this.#told = undefined;
    } catch (error) {
      this.#fail(error, tells);
      throw error;
    }
  }

  /** Sends the save that is next. Answers its text, or nothing where others have written since. */
  async #send(tells: boolean): Promise<string | undefined> {
    // It would be refused, and might wait before that for a tree that can't get up to date now.
    if (isEncryptionProcessing(AppState.bookmarks)) {
      throw new WriteRefused({ success: "false", code: ENCRYPTION_CHANGED, error: "The account is being converted." });
    }
    // What is typed until the network is back goes with it.
    if (isOffline() && this.#field.hasRoom) throw new ProcedureError("There is no network.", 0, "");
    if (!this.#text.sent) this.#wanted = this.#text.text;
    const { id, text } = this.#text.send();
    // Whoever finds the words there has to know of each save.
    if (this.#place.text !== undefined) await this.#keep();
    if (this.ended.aborted) throw canceledRequestError();
    const known = this.#field.hasRoom || this.#isOld ? this.#text.known : undefined;
    try {
      const seq = await postText(this.#field, { id, known, text }, { tells });
      if (seq === undefined) this.#text.refused();
      else this.#text.taken(seq);
      return seq === undefined ? undefined : text;
    } catch (error) {
      if (error instanceof ProcedureError && error.isFinal) {
        this.#text.refused();
        // What was typed since may be taken.
        if (this.#text.text !== text) this.#saveSoon();
      }
      throw error;
    }
  }

  #fail(error: unknown, wasToBeTold: boolean): void {
    const isConverted = codeOf(error) === ENCRYPTION_CHANGED;
    this.#isRefused = !isConverted && (!(error instanceof ProcedureError) || error.isFinal);
    if (isConverted) void this.keepRest();
    else if (!this.#isRefused) {
      this.#isOld ||= this.#text.text === this.#wanted;
      // Without a network, words wait in silence.
      if (wasToBeTold && !isOffline()) this.#told = this.#wanted;
      retrySavesLater();
    }
    // The item may be gone, and nobody has told this page yet. Whoever changes the account's key waits for this save.
    if (error instanceof WriteRefused && !isConverted) {
      void AppState.bookmarks.proc?.sync.pingUpdate?.({ force: true });
    }
  }

  /** Goes on with what is left, without being asked. */
  async saveRest(): Promise<void> {
    // Another refusal would only be one more notice, unless the item has gone: then nothing is left to save.
    if (!this.#isRefused || !this.#field.record) await this.save({ tells: false })?.catch(() => {});
  }

  async #keep(): Promise<void> {
    const { name, stackId } = this.#field;
    const { base, known, sent, text } = this.#text;
    await this.#place.keep({ stackId, name, base, known, text, ...(sent && { sent }) });
  }

  /** Leaves the words to the account's next start: it takes none for now, or nobody is signed in here any more. */
  keepRest(): Promise<void> {
    this.#mayWait = true;
    return this.#keep();
  }

  /** Gives up the words that nobody has begun to save. A save that is under way goes on, and is tried again when it fails. */
  giveUp(): void {
    const { base, sent, text } = this.#text;
    if (this.ended.aborted || (this.#running && text === this.#wanted)) return;
    q.clear(this.#timer);
    this.#text.text = sent?.text ?? base;
    this.#field.showInPage(this.#text.text);
    this.#endIfSaved();
  }

  /** Whoever lets the page go has given up its words, unless they may wait. */
  drop(): void {
    if (this.isKept) this.#end();
    else this.forget();
  }

  /** The account is left while its last saves are on the way. Its next start finds out what has become of them. */
  leave(): void {
    if (!this.#isRefused) void this.keepRest();
    this.drop();
  }

  /** Leaves nothing of the words, neither here nor on the device. */
  forget(): void {
    this.#place.empty();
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
    this.forget();
    if (this.#field.value === base) this.#field.element.dispatchEvent(new Event("dovenix-field-saved"));
    return true;
  }
}
