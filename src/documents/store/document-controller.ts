/**
 * One document in a panel: its view, its save queue, and what happens to both when access is lost, the account gets a
 * new key or the panel closes. `mountTextDocument` creates them; `open-documents.ts` addresses all of them at once.
 */
import { locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { documentCodes, ENCRYPTION_CHANGED } from "../../../shared/protocol/index.ts";
import { reportClientError } from "../../core/error-reports/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { hard_message, type NoticeHandle, showHardMessage } from "../../core/notices/index.ts";
import { ask } from "../../core/page-plugins/index.ts";
import { lang } from "../../core/texts/index.ts";
import { addStackBarActions, deleteBookmark } from "../../lists/index.ts";
import { isOffline, ProcedureError, WriteRefused } from "../../server/requests/index.ts";
import { account, retrySavesLater, STORE_DELAY } from "../../server/state/index.ts";
import {
  applySectionChanges,
  type ClipboardBookmarkSeal,
  DocumentAutosave,
  type DocumentPost,
  type DocumentSaveState,
  type DocumentSnapshot,
  type DocumentValue,
  isAccessLost,
  type SectionPatch,
} from "../model/index.ts";
import { assertDocumentContext, captureDocumentContext, type DocumentContext } from "./document-context.ts";
import { type DocumentLabels, documentLabels } from "./document-labels.ts";
import { fitsDocumentLimits } from "./document-limits.ts";
import { areDocumentsReadOnly, loadTextDocument, saveTextDocument } from "./document-store.ts";
import { downloadDraft } from "./draft-file.ts";
import type {
  DocumentCards,
  DocumentExtra,
  DocumentParts,
  DocumentView,
  OpenTextDocument,
  SectionLocks,
} from "./open-document.ts";
import { repeatSave, UnsavedDocumentChanges } from "./unsaved-document-changes.ts";
import { withoutLocked } from "./without-locked.ts";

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
  readonly #kept: UnsavedDocumentChanges;
  readonly #ending = new AbortController();
  /** The notice about a failed save; undefined once a save has succeeded again. */
  #notice: NoticeHandle | null | undefined;
  /** Whether this page has deleted the document; undefined until the account reports a deletion. */
  #isOwnDeletion: boolean | undefined;
  /** The page may close while unsaved text is kept on the device. */
  #mayWait = false;
  /** Started by an edit, to keep the text on the device if the user is still typing then */
  #typing: ReturnType<typeof setTimeout> | undefined;

  constructor(loaded: LoadedTextDocument, parts: DocumentParts) {
    const { body, context, editable, isOwner, seal, snapshot, stack } = loaded;
    this.stack = stack;
    this.context = context;
    this.body = body;
    this.isOwner = isOwner;
    this.value = snapshot.value;
    this.#parts = parts;
    this.#kept = new UnsavedDocumentChanges(stack.stack_id, this.ended);
    this.autosave = new DocumentAutosave({
      snapshot,
      editable,
      load: (base) => loadTextDocument(stack, this.context, base),
      save: (base, patch) => this.#save(base, patch),
      savable: (value, base) => (this.sharing ? withoutLocked(value, base.value, this.sharing) : value),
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
        // Nothing is saved until the user pauses.
        this.#typing ??= setTimeout(() => {
          this.#typing = undefined;
          this.prepareForKill();
        }, STORE_DELAY);
      },
    });
    this.#connect(this.view);
  }

  /** Aborted when nothing is shown or kept any more */
  get ended(): AbortSignal {
    return this.#ending.signal;
  }

  /** Applies changes that earlier pages have left on the device, as if they had just been typed. */
  async restoreUnsaved(): Promise<void> {
    const hasArrived = async (save: DocumentPost) => {
      const repeating = repeatSave(this.stack, this.autosave.snapshot, save, this.context);
      const repeated = await repeating.catch(() => undefined);
      return repeated !== undefined && (await this.autosave.refresh());
    };
    for (const changes of await this.#kept.readEarlierChanges(hasArrived)) {
      if (!this.value || this.accessRevoked) return;
      this.#take(applySectionChanges(this.value, changes, "after", "merge"));
      this.autosave.change(this.value);
    }
  }

  /** Whether closing the page would lose changes. */
  get isUnsaved(): boolean {
    return this.autosave.dirty;
  }

  /** Whether all unsaved changes are also on the device, to be sent when the account accepts changes again. */
  get isKept(): boolean {
    return this.#mayWait && this.#kept.holds(this.value);
  }

  get isDeleted(): boolean {
    return !locateStackItem(account.stack, this.stack.stack_id);
  }

  /** Saves now. Resolves with true once the server has everything, or if it never will. */
  async flush(): Promise<boolean> {
    if (this.detached && this.isDeleted) {
      // Usually the panel closes first, and the account reports a moment later who has deleted the document.
      if (this.#isOwnDeletion !== undefined) this.endDeleted(this.#isOwnDeletion);
      return true;
    }
    const isSaved = (await this.autosave.flush()) || this.accessRevoked;
    if (isSaved && this.detached) this.dispose();
    return isSaved;
  }

  /** Stores unsaved changes on the device. They are sent the next time the account is opened. */
  async keep(): Promise<void> {
    this.#mayWait = true;
    await this.#putOnDevice();
  }

  async #putOnDevice(): Promise<void> {
    // The account may be encrypted by the time that changes are saved that had to wait.
    if (this.value) await this.#kept.keep(this.autosave, this.value, { isSealed: this.#mayWait });
  }

  /** Keeps unsaved changes in case the program is killed or the battery runs out, since no event announces that. */
  prepareForKill(): void {
    const post = this.autosave.pending?.before.pendingSave;
    if (this.isOwner && this.isUnsaved && !this.#kept.holds(this.value, post)) void this.#putOnDevice();
  }

  /**
   * Called when the document has been deleted. If someone else deleted it, a user with unsaved changes is told once the
   * panel has closed.
   */
  endDeleted(isOwn: boolean): void {
    this.#isOwnDeletion = isOwn;
    if (!this.detached) return;
    if (this.isUnsaved && !isOwn) this.#showDeletion();
    this.dispose();
  }

  /** The user has agreed to lose the unsaved changes. What is on the device stays there. */
  discardUnsaved(): void {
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
    // The server refuses the owner only a document that was deleted. The account's log closes the panel, and knows
    // whether this page has deleted it.
    if (this.isOwner) await account.proc.sync.pingUpdate?.({ force: true });
    if (this.ended.aborted) return;
    const { value } = this.autosave.snapshot;
    this.autosave.destroy();
    this.#endSharing();
    this.value = value;
    if (this.isOwner) this.#showDeletion();
    else showHardMessage(lang("[[This document is no longer shared with you. You can still read it here. =tedacc]]"));
    if (this.detached || !this.view) {
      this.dispose();
      return;
    }
    this.view.receive(value);
    this.setEditable(false);
    this.view.showState("revoked");
  }

  #showDeletion(): void {
    showHardMessage(lang("[[This document was deleted. =tedgon]]"));
  }

  /** Makes the document editable or read-only. Earlier changes are saved either way. */
  setEditable(isOn: boolean): void {
    if (!this.view || this.view.editable === isOn) return;
    this.view.editable = isOn;
    this.view.render();
  }

  /** Called when everything is saved and the account's key is about to change. The document is read-only until then. */
  async lock(): Promise<void> {
    await this.sharing?.release();
    this.#endSharing();
    this.view?.showState("locked");
  }

  /** Called when the key has changed, or the change was canceled. */
  unlock(): void {
    if (this.#allowEditing()) this.view?.showState(this.isUnsaved ? "pending" : "saved");
  }

  /** Returns false if the document has to stay read-only. */
  #allowEditing(): boolean {
    if (!this.view || this.detached || this.accessRevoked || areDocumentsReadOnly()) return false;
    this.setEditable(this.autosave.editable);
    this.setCollaboration(this.autosave.snapshot.collaboration === true);
    return true;
  }

  /** The account has a new key: loads the document again, and applies the changes since then to it. */
  async applyNewKey(): Promise<void> {
    if (!this.context.sameView) return;
    this.context = captureDocumentContext();
    await this.autosave.rebase();
    this.unlock();
  }

  /** Called after every save, by another window or this page. */
  async followItem(value: string): Promise<void> {
    await this.autosave.running;
    if (value !== this.autosave.snapshot.metadata) await this.autosave.refresh();
  }

  /** Called when the panel closes. Unsaved changes are still saved. */
  async detach(): Promise<void> {
    // Makes an input method commit its text.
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

  /** Ends everything, whether or not it was saved. */
  dispose(): void {
    clearTimeout(this.#typing);
    this.#endSharing();
    this.autosave.destroy();
    this.value = null;
    this.view = null;
    this.#ending.abort();
  }

  /** Ends the document together with its page. */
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

  async #save(snapshot: DocumentSnapshot, patch: SectionPatch): Promise<DocumentSnapshot> {
    const onSend = () => this.#kept.isUsed && this.prepareForKill();
    try {
      return await saveTextDocument(this.stack, snapshot, patch, this.context, this.sharing?.lease(), onSend);
    } catch (error) {
      if (codeOf(error) !== documentCodes.lockRequired || this.sharing || !this.isOwner) throw error;
      // The document was shared after it was loaded, so the save is repeated with locks.
      snapshot.collaboration = true;
      this.setCollaboration(true);
      throw Object.assign(new Error("Others may also edit this document."), { code: documentCodes.conflict });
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
    // A lock has expired: the save is repeated and claims it again.
    const isWaiting = this.sharing !== null && code === documentCodes.patchRejected;
    if (!this.detached && !this.accessRevoked && state !== "stale") {
      this.view?.showState(isWaiting ? "pending" : state, isWaiting ? undefined : error);
    }
    if (isWaiting) retrySavesLater();
    else if (error !== undefined && !this.accessRevoked) this.#handleFailure(state, error);
  }

  #handleFailure(state: DocumentSaveState, error: unknown): void {
    const isUnreached = error instanceof ProcedureError && !error.isFinal;
    if (isUnreached) {
      retrySavesLater();
      this.prepareForKill();
    }
    if (codeOf(error) === ENCRYPTION_CHANGED) {
      // The account accepts no changes until then, and the page may be closed earlier.
      void this.keep();
      // This page may not know about the change yet.
      void account.proc.sync.pingUpdate?.({ force: true });
      retrySavesLater();
      return;
    }
    if (!isUnreached) {
      const message = state === "stale" ? "A document could not be refreshed." : "A document could not be saved.";
      void reportClientError({ kind: "caught_error", message, error });
    }
    // The save is repeated automatically. An open document shows that itself, and no notice is needed without a
    // network.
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
    const text = "[[What wasn’t saved will be lost. Download it first if you want to keep it. =teddsc]]";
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
    const text = "[[The document will be reloaded. What wasn’t saved will be lost. =tedrld]]";
    const isSure = await ask(reload, lang(text), [
      { label: lang("[[Cancel =b4995d]]"), value: false },
      { label: reload, value: true, primary: true, focus: true },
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
        // If the server refuses the text, its reason is shown again.
        this.#notice = undefined;
        if (!(await this.autosave.flush())) {
          const isTold = this.accessRevoked || this.#notice !== undefined;
          if (!isTold) showHardMessage(lang("[[Changes could not be saved. Please try again. =lbedits1]]"));
          throw new Error("A document with unsaved changes can't be deleted.");
        }
        assertDocumentContext(this.context);
      },
      afterRemove: () => {
        if (this.context.current && this.view?.element.isConnected) this.#allowEditing();
      },
    });
  }
}
