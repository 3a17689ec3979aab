/**
 * `stackUpdate`, by which a field of the details view saves itself: the page shows an edit at once, the server gets it a
 * second after the last one. What the server hasn't confirmed stays unsaved, and the page waits for it: it tries again by itself
 * when the server couldn't be reached, and with a later edit or flush when it has refused.
 */

import {
  hasUrlScheme,
  locateStackItem,
  type StackRecord,
  validateBookmarkField,
} from "../../shared/bookmarks/index.ts";
import { doubleEncodeURIComponent } from "../../shared/language/index.ts";
import { type EditableField, ENCRYPTION_CHANGED } from "../../shared/protocol/index.ts";
import { reportCaughtError } from "../core/error-reports/index.ts";
import { codeOf } from "../core/errors/index.ts";
import { guardTextInput, type TextField, type TextInputGuard } from "../core/focus/index.ts";
import { plugin, q } from "../core/q/index.ts";
import {
  type AccountSaveGuard,
  type CallAnswer,
  callNow,
  callProcedure,
  createAccountSaveGuard,
  isOffline,
  ProcedureError,
  WriteRefused,
} from "../server/requests/index.ts";
import {
  AppState,
  canServerReadPages,
  isEncryptionProcessing,
  isPublicPage,
  isSealedAccount,
  KEEP_AFTER,
  keepText,
  keptTextKey,
  keptTexts,
  onAccountChange,
  onLetGo,
  registerUnsaved,
  type SealedPost,
  saveAgainLater,
  sealItem,
  sealPost,
  takeKeptText,
} from "../server/state/index.ts";

type SaveAnswer = CallAnswer<"modify">;

declare module "../core/q/index.ts" {
  interface QChain<Entry> {
    /**
     * Lets the field save itself into the item that its attributes "stack_id", "parent_id" and "name" tell; with a value,
     * every edit saves that one. To bind a field anew, unbind "input.stackUpdate" and take off the class "stackUpdate".
     */
    stackUpdate(value?: string): this;
  }
}

declare global {
  interface HTMLElement {
    /** Takes a value that was set from outside for the saved one. */
    _stackUpdateSyncValue?(value: string): void;
    /** Gives up the save that waits for its time. */
    _stackUpdateCancel?(): void;
    /** Saves at once. Answers nothing when everything is saved; rejects when the save fails. */
    _stackUpdateFlush?(): Promise<unknown> | undefined;
    /** The last value that the server has. */
    _stackUpdateConfirmed?(): string;
    /** Whether the field holds words that the server hasn't confirmed, or that are still being composed: nothing may replace them. */
    _stackUpdateIsUnsaved?(): boolean;
  }
  interface HTMLElementEventMap {
    /** A field that saves itself holds nothing that is left to save any more. Fired on the field. */
    "dovenix-field-saved": Event;
  }
}

const SAVE_DELAY = 1000;
/** How many versions an edit on the device remembers. */
const MOST_VERSIONS = 20;

/** An edit that waits on the device. */
interface KeptEdit {
  stackId: number;
  name: EditableField;
  value: string;
  /** What the server may have from before, beginning with what it has confirmed. Anything else there is newer. */
  had: string[];
}

/** What fields of this page have put on the device, by its key. A later field of the same text goes on with it. */
const kept = new Map<string, KeptEdit>();

/** Texts with room for the words of two. */
const LONG_TEXTS: ReadonlySet<EditableField> = new Set(["notes", "description"]);

/** Addresses that may stand in a row's link. */
const LINK_ADDRESS = /^(?:https?|data|view-source|info)?:\/\//i;

/** Fields of the open account whose words the server hasn't confirmed. Some have left the page already. */
const unsaved = new Set<FieldSaver>();

class FieldSaver {
  readonly #field: TextField;
  readonly #fixedValue: string | undefined;
  readonly #guard: TextInputGuard;
  /** The value of the latest save, which may still be under way, and the last one that the server has. */
  #saved: string;
  #confirmed: string;
  #running: Promise<SaveAnswer> | undefined;
  #isRefused = false;
  /** People know that these words haven't reached the server. They go out again by themselves, also whenever the page is left. */
  #told: string | undefined;
  /**
   * What was posted from the first save on that got no answer. Its event comes like another window's, and puts older words of this
   * very field into the record. Until a later save is answered, nobody knows which of them the server has.
   */
  readonly #posted = new Set<string>();
  /** Names the account, too: another one may be open when a save ends. */
  readonly #keptKey: string;
  /** The page may go without the words that lie on the device: the account takes none for now. */
  #mayWait = false;
  #timer: number | undefined;

  constructor(field: TextField, fixedValue?: string) {
    this.#field = field;
    this.#fixedValue = fixedValue;
    this.#guard = guardTextInput(field, (value) => !validateBookmarkField(field.name, value));
    this.#saved = this.#confirmed = field.value;
    this.#keptKey = keptTextKey("edit", `${this.#stackId}_${field.name}`);
    this.#takeOverRest();
  }

  get confirmed(): string {
    return this.#confirmed;
  }

  get isUnsaved(): boolean {
    const isConfirmed = this.#value === this.#confirmed && !this.#posted.size;
    return this.#guard.composing || this.#running !== undefined || !isConfirmed;
  }

  /** Whether the page may go without the words of this field. */
  get isKept(): boolean {
    return this.#mayWait && kept.get(this.#keptKey)?.value === this.#value;
  }

  /** Shows an edit in the page, and saves it in a while. */
  edit(): void {
    const wasUnsaved = unsaved.has(this);
    this.cancel();
    const value = this.#value;
    this.#isRefused = false;
    if (!this.#isAcceptable(value)) return;
    const { classList, name } = this.#field;
    const isInvalid = name === "value" ? !hasUrlScheme(value) : classList.contains("required") && !value;
    q(this.#field).toggleClass("invalid", isInvalid).attr("aria-invalid", isInvalid);
    if (isInvalid) {
      // What stood there a moment ago isn't saved any more, and the page mustn't go on showing it.
      if (wasUnsaved) this.#show(this.#saved);
      return;
    }

    unsaved.add(this);
    this.#show(value);
    // The request path has told people of a failure.
    this.#timer = q.delay(SAVE_DELAY, () => void this.save()?.catch(() => {}));
  }

  /** Puts the words into the item's record and its rows. */
  #show(value: string): void {
    const { classList, name } = this.#field;
    const record = this.#record;
    if (record) record[name as EditableField] = value;
    const row = q().find(`.stack_id_${this.#stackId}`);
    if (name === "value" && LINK_ADDRESS.test(value)) row.attr("href", value);
    if (name === "nickname" && !classList.contains("notInList")) row.find(".menuItemTitle").plainText(value);
  }

  cancel(): void {
    q.clear(this.#timer);
    unsaved.delete(this);
  }

  /** Gives up the words that nobody has begun to save. A save that is under way goes on, and is tried again when it fails. */
  giveUp(): void {
    q.clear(this.#timer);
    if ((!this.#running || this.#value !== this.#saved) && unsaved.delete(this)) this.#forgetKept();
  }

  /** Whoever lets the page go has given up its words, unless they may wait. */
  drop(): void {
    unsaved.delete(this);
    if (!this.isKept) this.#forgetKept();
  }

  /** Shows the latest words again where older ones of this text have come back. Whoever opened those would go on without the rest. */
  showLatest(): void {
    if (!this.#posted.has(this.#record?.[this.#field.name as EditableField] ?? "")) return;
    const latest = [...unsaved].findLast((saver) => saver.#keptKey === this.#keptKey) ?? this;
    latest.#show(latest.#value);
  }

  /** Goes on with what is left, without being asked. */
  async saveRest(): Promise<void> {
    if (this.#posted.size && !isOffline()) await this.#joinNews();
    this.showLatest();
    // Another window or a later field has written there since: those words are the newer ones.
    if (!this.#running && this.#record?.[this.#field.name as EditableField] !== this.#value) this.cancel();
    // Another refusal would only be one more notice.
    else if (!this.#isRefused) await this.save({ tells: false })?.catch(() => {});
  }

  /** While the server was away, others may have written there. A text that has room for both gets them before it is saved. */
  async #joinNews(): Promise<void> {
    const name = this.#field.name as EditableField;
    const isLatest = () => [...unsaved].findLast((saver) => saver.#keptKey === this.#keptKey) === this;
    // Words of a later field that the server has are no news, and nothing lies on the device then.
    if (!LONG_TEXTS.has(name) || this.#fixedValue !== undefined || !kept.has(this.#keptKey) || !isLatest()) return;
    // The account may be left meanwhile.
    await this.#keep(this.#value, false);
    // Not a ping: one may be under way that was answered too early.
    const post = { sync: () => AppState.bookmarks.sync, ping: true };
    await callNow("sync", post, { takesEvents: true }).catch(() => {});
    this.showLatest();
    const record = this.#record;
    if (!record || !(await AppState.security!.decryptStack(record))) return;
    const theirs = record[name] ?? "";
    const typed = this.#value;
    // A later field may have come and been saved meanwhile.
    if (theirs === typed || !kept.has(this.#keptKey) || !isLatest() || this.#running || this.#guard.composing) return;
    const field = this.#field;
    const afterCursor = typed.length - (field.selectionEnd ?? typed.length);
    field.value = joinTexts(name, theirs, typed);
    const cursor = field.value.length - afterCursor;
    field.setSelectionRange(cursor, cursor);
    field.dispatchEvent(new InputEvent("input"));
  }

  takeValue(value: string): void {
    // Another field of the same text may have put words there.
    if (unsaved.has(this)) this.#forgetKept();
    this.cancel();
    // What is still under way says nothing about the new value.
    this.#running = undefined;
    this.#saved = this.#confirmed = value;
    this.#posted.clear();
    this.#guard.sync();
  }

  /** Saves what isn't saved yet. Answers the latest save that is under way. */
  save({ tells = true } = {}): Promise<SaveAnswer> | undefined {
    this.cancel();
    const value = this.#value;
    const isReady = !this.#field.classList.contains("invalid") && this.#isAcceptable(value);
    // The page still waits for its answer.
    if (this.#running) unsaved.add(this);
    const isSaved = value === this.#saved && (this.#running !== undefined || !this.#posted.size);
    if (!isReady || isSaved || !this.#record) {
      this.#tellIfSaved();
      return this.#running;
    }
    if (!this.#field.name) {
      this.#saved = value;
      reportCaughtError("A field that saves itself has no name.");
      return undefined;
    }
    this.#saved = value;
    unsaved.add(this);
    if (this.#posted.size) this.#posted.add(value);
    // Nobody is asked when the program is killed, or its battery is empty.
    const late = q.delay(KEEP_AFTER, () => !isPublicPage() && this.#keep(value, false));
    const isNews = tells && value !== this.#told;
    const save: Promise<SaveAnswer> = this.#post(value, isNews, this.#running).then(
      (answer) => {
        q.clear(late);
        if (this.#running) this.#confirmed = value;
        const isLast = this.#running === save && this.#value === value;
        if (isLast) {
          unsaved.delete(this);
          this.#posted.clear();
          this.#told = undefined;
        }
        // What somebody has typed since may be taken back, and then nothing else is saved.
        if (isLast || kept.get(this.#keptKey)?.value === value) this.#forgetKept();
        return answer;
      },
      (error) => {
        if (this.#running === save) this.#saved = this.#confirmed;
        const isConverted = codeOf(error) === ENCRYPTION_CHANGED;
        if (isConverted) void this.#keep(value);
        this.#isRefused = !isConverted && (!(error instanceof ProcedureError) || error.isFinal);
        if (this.#isRefused || isConverted) q.clear(late);
        else {
          this.#posted.add(value);
          // Without a network, words wait in silence.
          if (isNews && !isOffline()) this.#told = value;
          saveAgainLater();
        }
        throw error;
      },
    );
    const end = () => {
      if (this.#running !== save) return;
      this.#running = undefined;
      this.#tellIfSaved();
    };
    this.#running = save;
    save.then(end, end);
    return save;
  }

  /**
   * An earlier field of the same text has left the page with words that the server didn't take. The record still holds them, and so
   * they stand here: this field tries again.
   */
  #takeOverRest(): void {
    const earlier = [...unsaved].find(
      (saver) =>
        saver.#keptKey === this.#keptKey &&
        saver.#value === this.#value &&
        !saver.#running &&
        !saver.#field.isConnected,
    );
    if (!earlier) return;
    earlier.cancel();
    this.#saved = this.#confirmed = earlier.#confirmed;
    for (const words of earlier.#posted) this.#posted.add(words);
    unsaved.add(this);
    this.#timer = q.delay(SAVE_DELAY, () => void this.save()?.catch(() => {}));
  }

  /**
   * Puts words on the device, where the account's next start finds them. With `mayWait` the page may go: the account is on its way to
   * or from encryption, and takes nothing until that is over.
   */
  async #keep(value: string, mayWait = true): Promise<void> {
    this.#mayWait = mayWait;
    const earlier = kept.get(this.#keptKey);
    const had = new Set([this.#confirmed, ...(earlier ? [...earlier.had, earlier.value] : [])]);
    const edit: KeptEdit = {
      stackId: this.#stackId,
      name: this.#field.name as EditableField,
      value,
      had: [...had].slice(0, MOST_VERSIONS),
    };
    kept.set(this.#keptKey, edit);
    const isThere = await keepText(this.#keptKey, JSON.stringify(edit), { isSealed: true });
    // The device may be full: the page has to wait for the words then.
    if (!isThere && kept.get(this.#keptKey) === edit) kept.delete(this.#keptKey);
  }

  /** Nobody is signed in here any more: the account's next start saves the words. */
  keepRest(): unknown {
    return !isPublicPage() && this.#isAcceptable(this.#value) && this.#keep(this.#value);
  }

  #forgetKept(): void {
    if (kept.delete(this.#keptKey)) void takeKeptText(this.#keptKey);
  }

  #tellIfSaved(): void {
    if (!this.isUnsaved) this.#field.dispatchEvent(new Event("dovenix-field-saved"));
  }

  async #post(value: string, tells: boolean, previous?: Promise<unknown>): Promise<SaveAnswer> {
    const name = this.#field.name as EditableField;
    // It would be refused, and might wait before that for a tree that can't get up to date now.
    if (isEncryptionProcessing(AppState.bookmarks)) {
      throw new WriteRefused({ success: "false", code: ENCRYPTION_CHANGED, error: "The account is being converted." });
    }
    // It would go out with the network, over what others have written by then.
    if (isOffline() && LONG_TEXTS.has(name) && !isPublicPage()) throw new ProcedureError("There is no network.", 0, "");
    const { accountSave, sealed } = await this.#seal(value, previous);
    const { ete_index, fields } = sealed;
    const posted = {
      stack_id: this.#field.getAttribute("stack_id")!,
      name,
      value: doubleEncodeURIComponent(fields.value),
      ...(ete_index && { ete_index }),
    };
    // Also when somebody has typed on: the event would count as another window's, and bring the old value back.
    const answer = await callProcedure("modify", posted, {
      sync: "user",
      takesEvents: true,
      ...(tells && { failureCategory: "bookmark-save" }),
      ...(accountSave && { accountSave, url: accountSave.url }),
    });
    const record = this.#value === value ? this.#record : undefined;
    if (record && answer.web_data_id !== undefined) record.web_data_id = answer.web_data_id;
    const isReadable = name === "value" && LINK_ADDRESS.test(value) && canServerReadPages();
    if (record && isReadable) AppState.bookmarks.broadcastUrlChanged?.(record);
    return answer;
  }

  /** On an encrypted account the save counts from here on: sealing takes a while, and the account may be left meanwhile. */
  async #seal(
    value: string,
    previous?: Promise<unknown>,
  ): Promise<{ sealed: SealedPost<"value">; accountSave?: AccountSaveGuard }> {
    if (!isSealedAccount()) return { sealed: { fields: { value }, ete_index: 0 } };
    const accountSave = createAccountSaveGuard({ prepared: true, isChange: true });
    try {
      // Sealing may take longer for the earlier of two values.
      const record = this.#record;
      if (record) await sealItem(record);
      const [sealed] = await Promise.all([sealPost({ value }), previous?.catch(() => {})]);
      accountSave.requireAllowed();
      return { sealed, accountSave };
    } catch (error) {
      accountSave.finish();
      throw error;
    }
  }

  get #stackId(): number {
    return Number(this.#field.getAttribute("stack_id"));
  }

  get #value(): string {
    return this.#fixedValue ?? this.#field.value;
  }

  /** Looked up each time, because another window may have moved the item. */
  get #record(): StackRecord | undefined {
    const parentId = Number(this.#field.getAttribute("parent_id"));
    return locateStackItem(AppState.bookmarks.stack ?? {}, this.#stackId, parentId)?.item;
  }

  #isAcceptable(value: string): boolean {
    return !this.#guard.composing && !validateBookmarkField(this.#field.name, value);
  }
}

/** What becomes of a text in which others have written since somebody typed there. */
function joinTexts(name: EditableField, theirs: string, typed: string): string {
  if (!LONG_TEXTS.has(name) || theirs.includes(typed)) return theirs;
  return typed.includes(theirs) ? typed : `${theirs}\n\n${typed}`;
}

/** Saves the edits that earlier pages of the open account have left on this device. */
export async function takeUpKeptEdits(): Promise<void> {
  for (const { key, text } of await keptTexts("edit")) {
    // Earlier versions have left `had` out: what was typed counts then, as it did there.
    const { had, name, stackId, value } = JSON.parse(text) as Omit<KeptEdit, "had"> & Partial<KeptEdit>;
    const record = locateStackItem(AppState.bookmarks.stack ?? {}, stackId)?.item;
    if (record) {
      // Its texts may still be sealed, and say nothing then.
      if (!(await AppState.security!.decryptStack(record))) continue;
      const field = document.createElement("textarea");
      Object.assign(field, { name, value: record[name] ?? "" });
      q(field).attr("stack_id", stackId).attr("parent_id", record.parent_id).stackUpdate();
      field.value = !had || had.includes(field.value) ? value : joinTexts(name, field.value, value);
      field.dispatchEvent(new InputEvent("input"));
      // What isn't saved now is unsaved, as if it had just been typed.
      await field._stackUpdateFlush!()?.catch(() => {});
      if (field._stackUpdateIsUnsaved!()) continue;
    }
    await takeKeptText(key, text);
  }
}

/** Adds `stackUpdate` to chains. */
export function installStackUpdate(): void {
  const holder = {
    count: () => unsaved.size,
    kept: () => [...unsaved].filter((field) => field.isKept).length,
    save: () => Promise.all([...unsaved].map((field) => field.saveRest())),
    keep: () => Promise.all([...unsaved].map((field) => field.keepRest())),
    drop() {
      for (const field of unsaved) field.drop();
    },
  };
  const { signal } = new AbortController();
  registerUnsaved(holder, signal);
  const showLatest = () => {
    for (const field of unsaved) field.showLatest();
  };
  onAccountChange("items", showLatest, signal);
  onLetGo(holder.drop);
  // Their last saves are on the way, and belong to nothing that comes next.
  AppState.bookmarks.setUnloading!(() => unsaved.clear());
  plugin("stackUpdate", function (value) {
    const field = this[0] as TextField | undefined;
    if (!field || field.classList.contains("stackUpdate")) return this;
    field._stackUpdateCancel?.();
    const saver = new FieldSaver(field, value);
    field._stackUpdateSyncValue = (saved) => saver.takeValue(saved);
    field._stackUpdateCancel = () => saver.giveUp();
    field._stackUpdateFlush = () => saver.save();
    field._stackUpdateConfirmed = () => saver.confirmed;
    field._stackUpdateIsUnsaved = () => saver.isUnsaved;
    return this.addClass("stackUpdate").bind("input.stackUpdate", () => saver.edit());
  });
}
