/**
 * One document in a panel: its view, its queue of saves, and what happens to both when access ends, the account gets another key or
 * the panel goes. `mountTextDocument` makes them, `open-documents.ts` speaks to all of them at once.
 */
import { locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { documentCodes, ENCRYPTION_CHANGED, TITLE_LOCK } from "../../../shared/protocol/index.ts";
import { reportClientError } from "../../core/error-reports/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { hard_message, type NoticeHandle, showHardMessage } from "../../core/notices/index.ts";
import { ask } from "../../core/page-plugins/index.ts";
import { lang } from "../../core/texts/index.ts";
import { addStackBarActions, deleteBookmark } from "../../lists/index.ts";
import { isOffline, ProcedureError, WriteRefused } from "../../server/requests/index.ts";
import { account, KEEP_AFTER, saveAgainLater } from "../../server/state/index.ts";
import {
  applySectionChanges,
  type ChangedSide,
  type ClipboardBookmarkSeal,
  DocumentAutosave,
  type DocumentSaveState,
  type DocumentSnapshot,
  type DocumentValue,
  describeSectionChanges,
  isAccessLost,
  type SectionPatch,
} from "../model/index.ts";
import { assertDocumentContext, captureDocumentContext, type DocumentContext } from "./document-context.ts";
import { type DocumentLabels, documentLabels } from "./document-labels.ts";
import { fitsDocumentLimits } from "./document-limits.ts";
import { areDocumentsReadOnly, loadTextDocument, saveTextDocument } from "./document-store.ts";
import { downloadDraft } from "./draft-file.ts";
import { KeptWords } from "./kept-words.ts";
import type {
  DocumentCards,
  DocumentExtra,
  DocumentParts,
  DocumentView,
  OpenTextDocument,
  SectionLocks,
} from "./open-document.ts";

export interface LoadedTextDocument {
  stack: StackRecord;
  context: DocumentContext;
  body: HTMLElement;
  snapshot: DocumentSnapshot;
  seal: ClipboardBookmarkSeal | null;
  isOwner: boolean;
  editable: boolean;
}

export class DocumentController implements OpenTextDocument {
  readonly stack: StackRecord;
  readonly body: HTMLElement;
  readonly isOwner: boolean;
  readonly autosave: DocumentAutosave;
  context: DocumentContext;
  value: DocumentValue | null;
  view: DocumentView | null;
  sharing: SectionLocks | null = null;
  detached = false;
  accessRevoked = false;
  setFullscreen?: (isOn: boolean) => void;
  leaveFullscreen?: () => void;
  readonly #labels: DocumentLabels = documentLabels();
  readonly #parts: DocumentParts;
  readonly #cards: DocumentCards | undefined;
  readonly #extras: DocumentExtra[] = [];
  readonly #kept: KeptWords;
  readonly #ending = new AbortController();
  /** What people were told of a failure; undefined once something is saved again. */
  #notice: NoticeHandle | null | undefined;
  /** Whether this page has deleted it; undefined until the account tells of a deletion. */
  #isOwnDeletion: boolean | undefined;
  /** The page may go without the words that lie on the device. */
  #mayWait = false;

  constructor(loaded: LoadedTextDocument, parts: DocumentParts) {
    const { body, context, editable, isOwner, seal, snapshot, stack } = loaded;
    this.stack = stack;
    this.context = context;
    this.body = body;
    this.isOwner = isOwner;
    this.value = snapshot.value;
    this.#parts = parts;
    this.#kept = new KeptWords(stack.stack_id, this.ended);
    this.autosave = new DocumentAutosave({
      snapshot,
      editable,
      load: (base) => loadTextDocument(stack, this.context, base),
      save: (base, patch) => this.#save(base, patch),
      savable: (value, base) => (this.sharing ? this.#savable(value, base, this.sharing) : value),
      onValue: (value) => this.#take(value),
      onState: (state, error) => this.#showState(state, error),
    });
    this.#cards = parts.makeCards?.({
      ...{ stack, seal },
      isCurrent: () => this.context.current,
      leaveFullscreen: () => this.leaveFullscreen?.(),
    });
    this.view = parts.makeView({
      value: snapshot.value,
      labels: this.#labels,
      editable,
      bookmarks: this.#cards,
      acceptsValue: (value) => {
        const fits = fitsDocumentLimits(value, this.autosave.snapshot.rows);
        if (!fits) showHardMessage(lang("[[This document is full. What no longer fits was left out. =tedful]]"));
        return fits;
      },
      onChange: (value) => {
        this.value = value;
        this.autosave.change(value);
      },
    });
    this.#connect(this.view);
  }

  /** Aborts when nothing is shown or kept any more. */
  get ended(): AbortSignal {
    return this.#ending.signal;
  }

  /** Goes on with what earlier pages have left on the device, as if it had just been written. */
  async takeUpKept(): Promise<void> {
    for (const changes of await this.#kept.takeOver()) {
      if (!this.value || this.accessRevoked) return;
      this.#take(applySectionChanges(this.value, changes, "after", "merge"));
      this.autosave.change(this.value);
    }
  }

  /** Whether words would go with the page. */
  get isUnsaved(): boolean {
    return this.autosave.dirty;
  }

  /** They lie on the device as well, and go out when the account takes words again. */
  get isKept(): boolean {
    return this.#mayWait && this.#kept.holds(this.value);
  }

  get isDeleted(): boolean {
    return !locateStackItem(account.stack, this.stack.stack_id);
  }

  /** Saves now. True once the server has everything, or never will. */
  async flush(): Promise<boolean> {
    if (this.detached && this.isDeleted) {
      // Mostly the panel goes first, and the account tells a moment later who has deleted it.
      if (this.#isOwnDeletion !== undefined) this.endDeleted(this.#isOwnDeletion);
      return true;
    }
    const isSaved = (await this.autosave.flush()) || this.accessRevoked;
    if (isSaved && this.detached) this.dispose();
    return isSaved;
  }

  /** Puts unsaved words on the device, for the account's next start. */
  async keep(): Promise<void> {
    this.#mayWait = true;
    await this.#putOnDevice();
  }

  async #putOnDevice(): Promise<void> {
    if (this.value) await this.#kept.keep(this.autosave.snapshot.value, this.value);
  }

  /** Nobody is asked when the program is killed, or its battery is empty. */
  prepareForKill(): void {
    if (this.isOwner && this.isUnsaved && !this.#kept.holds(this.value)) void this.#putOnDevice();
  }

  /** Who has deleted the document has deleted its last words, too. Whoever was writing them hears of it when the panel has gone. */
  endDeleted(isOwn: boolean): void {
    this.#isOwnDeletion = isOwn;
    if (!this.detached) return;
    if (this.isUnsaved && !isOwn) this.#tellOfDeletion();
    this.dispose();
  }

  /** Somebody goes without their unsaved words. What lies on the device stays there. */
  giveUp(): void {
    if (!this.isKept) this.autosave.discard();
  }

  setCollaboration(isOn: boolean): void {
    if (this.accessRevoked || !this.view) return;
    if (!isOn && !this.isOwner && this.view.editable) {
      this.revokeAccess();
    } else if (isOn && !this.sharing && this.autosave.editable) {
      this.sharing = this.#parts.makeLocks?.(this) ?? null;
    } else if (!isOn) {
      this.sharing?.close();
      this.sharing = null;
    }
  }

  revokeAccess(): void {
    if (this.accessRevoked) return;
    this.accessRevoked = true;
    void this.#loseAccess();
  }

  async #loseAccess(): Promise<void> {
    // An account refuses its owner only what is gone. Its log takes the panel away, and knows whether this page has deleted it.
    if (this.isOwner) await account.proc.sync.pingUpdate?.({ force: true });
    if (this.ended.aborted) return;
    const { value } = this.autosave.snapshot;
    this.autosave.destroy();
    this.#endSharing();
    this.value = value;
    if (this.isOwner) this.#tellOfDeletion();
    else showHardMessage(lang("[[This document is no longer shared with you. You can still read it here. =tedacc]]"));
    if (this.detached || !this.view) {
      this.dispose();
      return;
    }
    this.view.receive(value);
    this.setEditable(false);
    this.view.showState("revoked");
  }

  #tellOfDeletion(): void {
    showHardMessage(lang("[[This document was deleted. =tedgon]]"));
  }

  /** Lets people write, or read only. What was written before is saved all the same. */
  setEditable(isOn: boolean): void {
    if (!this.view || this.view.editable === isOn) return;
    this.view.editable = isOn;
    this.view.render();
  }

  /** The account's key is about to change, and everything is saved: nobody writes here until that is over. */
  async lock(): Promise<void> {
    await this.sharing?.release();
    this.#endSharing();
    this.view?.showState("locked");
  }

  /** Nothing has come of the change, or it is over. */
  unlock(): void {
    if (!this.view || this.detached || this.accessRevoked || areDocumentsReadOnly()) return;
    this.setEditable(this.autosave.editable);
    this.setCollaboration(this.autosave.snapshot.collaboration === true);
    this.view.showState(this.isUnsaved ? "pending" : "saved");
  }

  /** The account has another key: what was written since lies over the document as that key has sealed it. */
  async takeNewKey(): Promise<void> {
    if (!this.context.sameView) return;
    this.context = captureDocumentContext();
    await this.autosave.rebase();
    this.unlock();
  }

  /** Another window has saved. The page's own saves come by here, too. */
  async followItem(value: string): Promise<void> {
    await this.autosave.running;
    if (value !== this.autosave.snapshot.metadata) await this.autosave.refresh();
  }

  /** The panel goes. What isn't saved is, without it. */
  async detach(): Promise<void> {
    // An input method hands over what it still holds.
    const { activeElement } = document;
    if (activeElement instanceof HTMLElement && this.view?.element.contains(activeElement)) activeElement.blur();
    for (const extra of this.#extras) extra.destroy();
    this.#cards?.destroy();
    this.detached = true;
    this.view?.bar.remove();
    this.view?.destroy();
    if (this.sharing) {
      await this.sharing.release();
      this.sharing?.close();
    }
    await this.flush();
  }

  /** Ends it, saved or not. */
  dispose(): void {
    this.#endSharing();
    this.autosave.destroy();
    this.value = null;
    this.view = null;
    this.#ending.abort();
  }

  /** Ends it with its page. */
  end(): void {
    for (const extra of this.detached ? [] : this.#extras) extra.destroy();
    if (!this.detached) this.#cards?.destroy();
    this.dispose();
  }

  #endSharing(): void {
    this.sharing?.close();
    this.sharing = null;
  }

  #connect(view: DocumentView): void {
    const unlessRevoked = (act: () => unknown) => () => void (this.accessRevoked || act());
    view.onRetry = unlessRevoked(() => this.flush());
    view.onDownload = unlessRevoked(() => this.value && downloadDraft(this.value));
    view.onDiscard = unlessRevoked(() => this.#discard());
    view.onReload = unlessRevoked(() => this.#reload());
    view.showState(this.isUnsaved ? "pending" : "saved");
    view.bar.dataset["panelBar"] = "";
    this.body.before(view.bar);
    this.body.replaceChildren(view.element);
    const { addFullscreen, addIconControls } = this.#parts;
    for (const add of [addFullscreen, addIconControls]) if (add) this.#extras.push(add(this));
    addStackBarActions(view.bar, this.stack, {
      canDelete: view.editable && this.isOwner,
      onDelete: () => this.#delete(),
    });
    this.setCollaboration(this.autosave.snapshot.collaboration === true);
  }

  refreshIcon(): void {
    for (const extra of this.#extras) extra.refreshIcon?.();
  }

  #take(value: DocumentValue): void {
    this.value = value;
    if (this.detached) return;
    this.view?.receive(value);
    this.setCollaboration(this.autosave.snapshot.collaboration === true);
  }

  /** The value without what was written where somebody else writes. */
  async #savable(value: DocumentValue, snapshot: DocumentSnapshot, locks: SectionLocks): Promise<DocumentValue> {
    const changes = describeSectionChanges(snapshot.value, value);
    const keys = [...changes.ids, ...(changes.titleChanged ? [TITLE_LOCK] : [])];
    const taken = new Set(await locks.claim(keys));
    if (!taken.size) return value;
    const title = taken.has(TITLE_LOCK) ? snapshot.value.title : value.title;
    const ofOthers = ({ order, sections }: ChangedSide) => ({
      ...{ order, title: value.title },
      sections: sections.filter(({ id }) => taken.has(id)),
    });
    const theirs = { ...changes, before: ofOthers(changes.before), after: ofOthers(changes.after) };
    return { title, sections: applySectionChanges(value, theirs, "before").sections };
  }

  async #save(snapshot: DocumentSnapshot, patch: SectionPatch): Promise<DocumentSnapshot> {
    // A lost connection says so much later, and people write on meanwhile.
    const late = setInterval(() => this.prepareForKill(), KEEP_AFTER);
    try {
      return await saveTextDocument(this.stack, snapshot, patch, this.context, this.sharing?.lease());
    } catch (error) {
      if (codeOf(error) !== documentCodes.lockRequired || this.sharing || !this.isOwner) throw error;
      // Since it was loaded, others may write in it. The save is built anew, with locks.
      snapshot.collaboration = true;
      this.setCollaboration(true);
      throw Object.assign(new Error("Others may write in this document, too."), { code: documentCodes.conflict });
    } finally {
      clearInterval(late);
    }
  }

  #showState(state: DocumentSaveState, error?: unknown): void {
    const code = codeOf(error);
    if (code === REQUEST_CANCELED) return;
    if (isAccessLost(error)) this.revokeAccess();
    if (state === "saved") {
      this.#notice?.hide();
      this.#notice = undefined;
      this.#mayWait = false;
      this.#kept.forget();
    }
    // A lock has ended: the save is built anew, and claims it again.
    const isWaiting = this.sharing !== null && code === documentCodes.patchRejected;
    if (!this.detached && !this.accessRevoked && state !== "stale") {
      this.view?.showState(isWaiting ? "pending" : state, isWaiting ? undefined : error);
    }
    if (isWaiting) saveAgainLater();
    else if (error !== undefined && !this.accessRevoked) this.#tellOfFailure(state, error);
  }

  #tellOfFailure(state: DocumentSaveState, error: unknown): void {
    const isUnreached = error instanceof ProcedureError && !error.isFinal;
    if (isUnreached) {
      saveAgainLater();
      this.prepareForKill();
    }
    if (codeOf(error) === ENCRYPTION_CHANGED) {
      // The account takes nothing until that is over, and the page may be gone by then.
      void this.keep();
      // This page may not have heard of it yet.
      void account.proc.sync.pingUpdate?.({ force: true });
      saveAgainLater();
      return;
    }
    if (!isUnreached) {
      const message = state === "stale" ? "A document could not be refreshed." : "A document could not be saved.";
      void reportClientError({ kind: "caught_error", message, error });
    }
    // It goes on by itself. A document that people see says so, and without a network, words wait in silence.
    const isTold = isUnreached && (!this.detached || isOffline());
    if (state === "stale" || isTold || this.#notice !== undefined) return;
    // The server's reason may be too long for the bar.
    const text =
      error instanceof WriteRefused
        ? `${this.#labels.failed} ${error.message}`
        : lang("[[Changes could not be saved. Please try again. =lbedits1]]");
    this.#notice = hard_message(text, { priority: "P0", category: "bookmark-save", error });
  }

  async #discard(): Promise<void> {
    const { discard } = this.#labels;
    const text = "[[What wasn't saved will be lost. Download it first if you want to keep it. =teddsc]]";
    const isSure = await ask(discard, lang(text), [
      { label: lang("[[Cancel =b4995d]]"), value: false },
      { label: discard, value: true },
    ]);
    if (!isSure || this.accessRevoked || !this.view) return;
    this.autosave.discard();
    void this.autosave.refresh();
    this.view.forgetHistory();
  }

  async #reload(): Promise<void> {
    const { reload } = this.#labels;
    const text = "[[The document is fetched again. What wasn't saved will be lost. =tedrld]]";
    const isSure = await ask(reload, lang(text), [
      { label: lang("[[Cancel =b4995d]]"), value: false },
      { label: reload, value: true, primary: true },
    ]);
    if (!isSure || this.accessRevoked) return;
    try {
      await this.sharing?.release();
      if (this.accessRevoked || !this.view) return;
      if (!this.context.sameView) throw new Error("The account view of a document has changed.");
      this.context = captureDocumentContext();
      await this.autosave.reload();
      this.view?.forgetHistory();
    } catch (error) {
      if (codeOf(error) === REQUEST_CANCELED || this.accessRevoked) return;
      this.view?.showState("failed", error);
      void reportClientError({ kind: "caught_error", message: "A document could not be loaded again.", error });
    }
  }

  #delete(): void {
    deleteBookmark(this.stack, {
      beforeRemove: async () => {
        assertDocumentContext(this.context);
        this.setEditable(false);
        await this.sharing?.release();
        this.#endSharing();
        if (!(await this.autosave.flush())) throw new Error("A document with unsaved words isn't deleted.");
        assertDocumentContext(this.context);
      },
      afterRemove: () => {
        if (this.context.current && this.view?.element.isConnected) this.unlock();
      },
    });
  }
}
