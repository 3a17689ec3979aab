/**
 * `stackUpdate`, by which a field of the details view saves itself: the page shows an edit at once, the server gets it a
 * second after the last one. What the server hasn't confirmed stays unsaved, and the page waits for it: it tries again by itself
 * when the server couldn't be reached, and with a later edit or flush when it has refused. A long text also keeps the words that
 * others have written there meanwhile.
 */

import {
  hasUrlScheme,
  locateStackItem,
  type StackRecord,
  validateBookmarkField,
} from "../../shared/bookmarks/index.ts";
import { doubleEncodeURIComponent, joinTexts } from "../../shared/language/index.ts";
import { type EditableField, ENCRYPTION_CHANGED, type SyncEvent } from "../../shared/protocol/index.ts";
import { reportCaughtError } from "../core/error-reports/index.ts";
import { codeOf } from "../core/errors/index.ts";
import { guardTextInput, type TextField, type TextInputGuard } from "../core/focus/index.ts";
import { plugin, q } from "../core/q/index.ts";
import {
  type AccountSaveGuard,
  type CallAnswer,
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

/** Where people write a text. */
interface Source {
  readonly field: TextField;
  readonly guard: TextInputGuard;
  /** What each edit saves in place of the field's own value. */
  readonly fixedValue?: string;
}

/** Who has words of the open account that the server hasn't confirmed, one for each text, by its key. */
const unsaved = new Map<string, FieldSaver>();

const savers = new WeakMap<TextField, FieldSaver>();

class FieldSaver {
  /** The field may have left the page. */
  #source: Source;
  /** The value of the latest save, which may still be under way, and the last one that the server has. */
  #saved: string;
  #confirmed: string;
  #running: Promise<SaveAnswer> | undefined;
  #isRefused = false;
  /** People know that these words haven't reached the server. They go out again by themselves, also whenever the page is left. */
  #told: string | undefined;
  /**
   * What the server may have from here since the confirmed value. It comes back like another window's words where a save got no
   * answer, and nobody knows which of them the server has until a later one is answered.
   */
  readonly #posted = new Set<string>();
  /** What the log has brought since the confirmed value, and the words here don't hold yet. */
  #news: string[] = [];
  /** How often words of others have come in. */
  #joins = 0;
  /** Names the account, too: another one may be open when a save ends. */
  readonly #key: string;
  /** The page may go without the words that lie on the device: the account takes none for now. */
  #mayWait = false;
  #timer: number | undefined;

  constructor(field: TextField, fixedValue?: string) {
    const guard = guardTextInput(field, (value) => !validateBookmarkField(field.name, value));
    this.#source = { field, fixedValue, guard };
    this.#saved = this.#confirmed = field.value;
    this.#key = keptTextKey("edit", `${this.#stackId}_${field.name}`);
    savers.set(field, this);
    const earlier = unsaved.get(this.#key);
    // These are words that the server didn't take, and the field in which they were typed has left the page. Whoever still waits for
    // a save there needs its end.
    if (earlier && earlier.#value === this.#value && !earlier.#running && !earlier.#field.isConnected) {
      earlier.#moveTo(this);
      earlier.#saveSoon();
    }
  }

  get confirmed(): string {
    return this.#confirmed;
  }

  get isUnsaved(): boolean {
    const isConfirmed = this.#value === this.#confirmed && !this.#posted.size;
    return this.#source.guard.composing || this.#running !== undefined || !isConfirmed;
  }

  /** Whether the page may go without the words of this field. */
  get isKept(): boolean {
    return this.#mayWait && kept.get(this.#key)?.value === this.#value;
  }

  /** Somebody has typed in this field. What is left of another field of the same text goes on from there. */
  static hearInput(field: TextField): void {
    const own = savers.get(field)!;
    const earlier = unsaved.get(own.#key);
    if (earlier && earlier !== own) earlier.#moveTo(own);
    savers.get(field)!.#edit();
  }

  /** Takes the other one's field, and leaves it the own one with nothing to save. */
  #moveTo(other: FieldSaver): void {
    [this.#source, other.#source] = [other.#source, this.#source];
    for (const saver of [this, other]) savers.set(saver.#field, saver);
    other.takeValue(other.#value);
  }

  /** Shows an edit in the page, and saves it in a while. */
  #edit(): void {
    if (this.#joinNews()) return;
    const wasUnsaved = this.#isListed;
    this.cancel();
    const value = this.#value;
    this.#isRefused = false;
    // Who composes has to hear of others, too.
    if (this.#source.guard.composing) this.#saveSoon();
    if (!this.#isAcceptable(value)) return;
    const { classList, name } = this.#field;
    const isInvalid = name === "value" ? !hasUrlScheme(value) : classList.contains("required") && !value;
    q(this.#field).toggleClass("invalid", isInvalid).attr("aria-invalid", isInvalid);
    if (isInvalid) {
      // What stood there a moment ago isn't saved any more, and the page mustn't go on showing it.
      if (wasUnsaved) this.#show(this.#saved);
      return;
    }

    this.#show(value);
    this.#saveSoon();
  }

  #saveSoon(): void {
    unsaved.set(this.#key, this);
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
    if (this.#isListed) unsaved.delete(this.#key);
  }

  /** Gives up the words that nobody has begun to save. A save that is under way goes on, and is tried again when it fails. */
  giveUp(): void {
    q.clear(this.#timer);
    if (!this.#isListed || (this.#running && this.#value === this.#saved)) return;
    this.cancel();
    this.#forgetKept();
  }

  /** Whoever lets the page go has given up its words, unless they may wait. */
  drop(): void {
    if (this.#isListed) unsaved.delete(this.#key);
    if (!this.isKept) this.#forgetKept();
  }

  /** Goes on with what is left, without being asked. */
  async saveRest(): Promise<void> {
    this.#showLatest();
    // Another window has written there since: those words are the newer ones.
    if (!this.#hasRoom && !this.#running && this.#record?.[this.#name] !== this.#value) this.cancel();
    // Another refusal would only be one more notice.
    else if (!this.#isRefused) await this.save({ tells: false })?.catch(() => {});
  }

  /** Learns what has become of the text on the server. Each version has gone on from the one before. */
  async hear(events: readonly SyncEvent[]): Promise<void> {
    const record = this.#record;
    // With an open text among its sealed ones, the item would stay shut.
    if (!record || !(await AppState.security!.decryptStack(record))) return;
    for (const { event_action, key, stack_id, table, value } of this.#hasRoom ? events : []) {
      const isHere = table === "stack" && Number(stack_id) === this.#stackId;
      if (!isHere || event_action !== "edit" || key !== this.#name) continue;
      const text = await AppState.security!.decryptValueForStack(value, record);
      if (typeof text === "string" && this.#isListed) this.#news.push(text);
    }
    if (!this.#joinNews()) this.#showLatest();
  }

  /** Takes the words of others into the field, unless somebody composes there. Answers whether that has changed it. */
  #joinNews(): boolean {
    const { field, guard } = this.#source;
    if (!this.#news.length || guard.composing) return false;
    const typed = field.value;
    let text = typed;
    let places = [field.selectionStart ?? 0, field.selectionEnd ?? 0];
    for (const theirs of this.#news.splice(0)) {
      if (this.#posted.has(theirs)) {
        // With those that went out before it.
        const posted = [...this.#posted];
        for (const old of posted.slice(0, posted.indexOf(theirs) + 1)) this.#posted.delete(old);
      } else {
        // The log of a public collection keeps no words: it may say those of others in place of one's own that came before.
        const versions = isPublicPage() ? [this.#confirmed, ...this.#posted] : [this.#confirmed];
        ({ places, text } = joinTexts(versionBefore(theirs, versions), text, theirs, places));
        if (isPublicPage()) this.#posted.clear();
        this.#joins++;
      }
      this.#confirmed = theirs;
    }
    if (!this.#running) this.#saved = this.#confirmed;
    if (text === typed) {
      this.#show(text);
      return false;
    }
    field.value = text;
    field.setSelectionRange(places[0]!, places[1]!);
    field.dispatchEvent(new InputEvent("input"));
    // The next start mustn't take both together for somebody else's.
    if (kept.has(this.#key)) void this.#keep(this.#value, false);
    return true;
  }

  /** Shows the latest words again where older ones of this text have come back. Whoever opened those would go on without the rest. */
  #showLatest(): void {
    if (this.#posted.has(this.#record?.[this.#name] ?? "")) this.#show(this.#value);
  }

  takeValue(value: string): void {
    // Another field of the same text may have put words there.
    if (this.#isListed) this.#forgetKept();
    this.cancel();
    // What is still under way says nothing about the new value.
    this.#running = undefined;
    this.#saved = this.#confirmed = value;
    this.#posted.clear();
    this.#news = [];
    this.#source.guard.sync();
  }

  /** Saves what isn't saved yet. Answers the latest save that is under way. */
  save({ tells = true } = {}): Promise<SaveAnswer> | undefined {
    this.#joinNews();
    this.cancel();
    if (this.#source.guard.composing) {
      this.#saveSoon();
      return this.#running;
    }
    const value = this.#value;
    const isReady = !this.#field.classList.contains("invalid") && this.#isAcceptable(value);
    // The page still waits for its answer.
    if (this.#running) unsaved.set(this.#key, this);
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
    unsaved.set(this.#key, this);
    const isInDoubt = this.#posted.has(value);
    this.#posted.add(value);
    const joins = this.#joins;
    /** On the device, words belong to the version that they have come from. */
    const latest = () => (joins === this.#joins ? value : this.#value);
    // Nobody is asked when the program is killed, or its battery is empty.
    const late = q.delay(KEEP_AFTER, () => void this.#keep(latest(), false));
    const isNews = tells && value !== this.#told;
    const save: Promise<SaveAnswer> = this.#post(value, isNews, this.#running).then(
      (answer) => {
        q.clear(late);
        if (answer.is_overtaken) {
          if (!isInDoubt) this.#posted.delete(value);
          if (this.#running !== save) return answer;
          // The words of others are in the field by now.
          this.#running = undefined;
          this.#saved = this.#confirmed;
          return this.save({ tells }) ?? answer;
        }
        // The log may have told of it already, and of what came after it.
        if (this.#running && this.#posted.has(value)) this.#confirmed = value;
        const isLast = this.#running === save && this.#value === this.#confirmed;
        if (this.#running === save) this.#posted.clear();
        if (isLast) {
          this.cancel();
          this.#told = undefined;
        }
        return answer;
      },
      (error) => {
        if (this.#running === save) this.#saved = this.#confirmed;
        const isConverted = codeOf(error) === ENCRYPTION_CHANGED;
        if (isConverted) void this.#keep(latest());
        this.#isRefused = !isConverted && (!(error instanceof ProcedureError) || error.isFinal);
        if (this.#isRefused || isConverted) {
          q.clear(late);
          if (!isInDoubt) this.#posted.delete(value);
        } else {
          // Without a network, words wait in silence.
          if (isNews && !isOffline()) this.#told = value;
          saveAgainLater();
        }
        // The item may be gone, and nobody has told this page yet. Whoever changes the account's key waits for this save.
        if (error instanceof WriteRefused && !isConverted) {
          void AppState.bookmarks.proc?.sync.pingUpdate?.({ force: true });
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
   * Puts words on the device, where the account's next start finds them. With `mayWait` the page may go: the account is on its way to
   * or from encryption, and takes nothing until that is over.
   */
  async #keep(value: string, mayWait = true): Promise<void> {
    // Nobody takes them up in a public collection.
    if (isPublicPage()) return;
    // Another window that starts meanwhile sends them as well.
    this.#posted.add(value);
    this.#mayWait = mayWait;
    const earlier = kept.get(this.#key);
    const had = new Set([this.#confirmed, ...(earlier ? [...earlier.had, earlier.value] : [])]);
    const edit: KeptEdit = {
      stackId: this.#stackId,
      name: this.#name,
      value,
      had: [...had].slice(0, MOST_VERSIONS),
    };
    kept.set(this.#key, edit);
    const isThere = await keepText(this.#key, JSON.stringify(edit), { isSealed: true });
    // The device may be full: the page has to wait for the words then.
    if (!isThere && kept.get(this.#key) === edit) kept.delete(this.#key);
  }

  /** Nobody is signed in here any more: the account's next start saves the words. */
  keepRest(): unknown {
    return this.#isAcceptable(this.#value) && this.#keep(this.#value);
  }

  #forgetKept(): void {
    if (kept.delete(this.#key)) void takeKeptText(this.#key);
  }

  #tellIfSaved(): void {
    if (this.isUnsaved) return;
    if (!unsaved.has(this.#key)) this.#forgetKept();
    this.#field.dispatchEvent(new Event("dovenix-field-saved"));
  }

  async #post(value: string, tells: boolean, previous?: Promise<unknown>): Promise<SaveAnswer> {
    const name = this.#name;
    const joins = this.#joins;
    const { sync } = AppState.bookmarks;
    let known: number | undefined;
    // It would be refused, and might wait before that for a tree that can't get up to date now.
    if (isEncryptionProcessing(AppState.bookmarks)) {
      throw new WriteRefused({ success: "false", code: ENCRYPTION_CHANGED, error: "The account is being converted." });
    }
    // What is typed until the network is back goes with it.
    if (isOffline() && this.#hasRoom) throw new ProcedureError("There is no network.", 0, "");
    const { accountSave, sealed } = await this.#seal(value, previous);
    const { ete_index, fields } = sealed;
    const posted = {
      ...(this.#hasRoom && {
        // To a collection's page, no cursor goes by itself.
        sync: () => AppState.bookmarks.sync,
        // It may wait for others, and these words know nothing of what has come meanwhile.
        known: () => (known = joins === this.#joins ? AppState.bookmarks.sync : sync),
      }),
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
    // What others have written can't be taken in yet, such as while a row is being moved.
    if (answer.is_overtaken && known === AppState.bookmarks.sync) throw new ProcedureError("The text is newer.", 0, "");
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

  get #field(): TextField {
    return this.#source.field;
  }

  get #name(): EditableField {
    return this.#field.name as EditableField;
  }

  get #isListed(): boolean {
    return unsaved.get(this.#key) === this;
  }

  /** Whether the words of others fit in beside those that are typed here. */
  get #hasRoom(): boolean {
    return LONG_TEXTS.has(this.#name) && this.#source.fixedValue === undefined;
  }

  get #stackId(): number {
    return Number(this.#field.getAttribute("stack_id"));
  }

  get #value(): string {
    return this.#source.fixedValue ?? this.#field.value;
  }

  /** Looked up each time, because another window may have moved the item. */
  get #record(): StackRecord | undefined {
    const parentId = Number(this.#field.getAttribute("parent_id"));
    return locateStackItem(AppState.bookmarks.stack ?? {}, this.#stackId, parentId)?.item;
  }

  #isAcceptable(value: string): boolean {
    return !this.#source.guard.composing && !validateBookmarkField(this.#field.name, value);
  }
}

/**
 * From which version others have gone on: the one that the server had for certain, unless a later one has got there without an answer.
 * Then most of its new words are in theirs.
 */
function versionBefore(theirs: string, [certain = "", ...later]: readonly string[]): string {
  const wordsOf = (text: string) => text.match(/[\p{L}\p{N}]+/gu) ?? [];
  const [old, there] = [new Set(wordsOf(certain)), new Set(wordsOf(theirs))];
  const hasArrived = (text: string) => {
    const added = wordsOf(text).filter((word) => !old.has(word));
    return added.filter((word) => there.has(word)).length > added.length / 2;
  };
  return later.findLast(hasArrived) ?? certain;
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
      if (!had || had.includes(field.value)) field.value = value;
      else if (LONG_TEXTS.has(name)) {
        field.value = joinTexts(versionBefore(field.value, [...had, value]), value, field.value).text;
      }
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
  const all = () => [...unsaved.values()];
  const holder = {
    count: () => unsaved.size,
    kept: () => all().filter((saver) => saver.isKept).length,
    save: () => Promise.all(all().map((saver) => saver.saveRest())),
    keep: () => Promise.all(all().map((saver) => saver.keepRest())),
    drop() {
      for (const saver of all()) saver.drop();
    },
  };
  const { signal } = new AbortController();
  registerUnsaved(holder, signal);
  onAccountChange("items", ({ events }) => Promise.all(all().map((saver) => saver.hear(events))), signal);
  onLetGo(holder.drop);
  // Their last saves are on the way, and belong to nothing that comes next.
  AppState.bookmarks.setUnloading!(() => unsaved.clear());
  plugin("stackUpdate", function (value) {
    const field = this[0] as TextField | undefined;
    if (!field || field.classList.contains("stackUpdate")) return this;
    field._stackUpdateCancel?.();
    new FieldSaver(field, value);
    const saver = () => savers.get(field)!;
    field._stackUpdateSyncValue = (saved) => saver().takeValue(saved);
    field._stackUpdateCancel = () => saver().giveUp();
    field._stackUpdateFlush = () => saver().save();
    field._stackUpdateConfirmed = () => saver().confirmed;
    field._stackUpdateIsUnsaved = () => saver().isUnsaved;
    return this.addClass("stackUpdate").bind("input.stackUpdate compositionstart.stackUpdate", () =>
      FieldSaver.hearInput(field),
    );
  });
}
