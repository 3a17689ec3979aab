/**
 * Saves an open document while the user is writing: a moment after the last change, one save at a time, merged with the
 * changes of others. The document's controller creates one for each open document, with functions for loading and
 * saving.
 */
import { documentCodes, ENCRYPTION_CHANGED } from "../../../shared/protocol/index.ts";
import { codeOf } from "../../core/errors/index.ts";
import { type DocumentSnapshot, diffDocumentRows, type SectionPatch } from "./document-snapshot.ts";
import { cloneDocumentValue, type DocumentValue, sameDocumentValue } from "./document-value.ts";
import { isAccessLost, isSaveOutdated } from "./refusals.ts";
import { mergeDocumentValues } from "./section-changes.ts";

/** "stale": others' changes couldn't be loaded, but nothing is unsaved here. */
export type DocumentSaveState = "pending" | "saving" | "saved" | "failed" | "stale";

/** With a base, loads the changes since then; otherwise the whole document. */
export type LoadDocument = (base?: DocumentSnapshot) => Promise<DocumentSnapshot>;
/** Called again with the same arguments if a save got no answer. */
export type SaveDocument = (snapshot: DocumentSnapshot, patch: SectionPatch) => Promise<DocumentSnapshot>;

export interface DocumentAutosaveOptions {
  snapshot: DocumentSnapshot;
  load: LoadDocument;
  save: SaveDocument;
  /** Called when a save, a merge or a load has changed the value. */
  onValue: (value: DocumentValue) => void;
  onState: (state: DocumentSaveState, error?: unknown) => void;
  /** Returns the part of a value that may be saved now. The rest stays as it is on the server until the next save. */
  savable?: (value: DocumentValue, snapshot: DocumentSnapshot) => DocumentValue | Promise<DocumentValue>;
  editable?: boolean;
  /** Milliseconds from the last change to the save */
  delay?: number;
}

interface PendingSave {
  sent: DocumentValue;
  before: DocumentSnapshot;
  patch: SectionPatch;
}

const NOTHING: DocumentSnapshot = {
  rows: [],
  value: { title: "", sections: [] },
  revision: 0,
  ete_index: 0,
  legacy: false,
};

function forgetPosts(snapshot: DocumentSnapshot | undefined): void {
  delete snapshot?.pendingSave;
  delete snapshot?.sharedBase;
}

export class DocumentAutosave {
  /** The last known state of the server */
  snapshot: DocumentSnapshot;
  /** The document as shown here */
  value: DocumentValue;
  editable: boolean;
  readonly delay: number;
  closed = false;
  /** The server has refused access. Nothing is sent until `reload` or `discard` is called. */
  blocked = false;
  pending?: PendingSave;
  running?: Promise<boolean>;
  timer?: ReturnType<typeof setTimeout>;
  needsRefresh = false;
  /** The next pass loads the whole document and merges it before saving. */
  #needsRebase = false;
  #load: LoadDocument;
  #save: SaveDocument;
  readonly #savable: NonNullable<DocumentAutosaveOptions["savable"]>;
  #onValue: DocumentAutosaveOptions["onValue"];
  #onState: DocumentAutosaveOptions["onState"];

  constructor(options: DocumentAutosaveOptions) {
    const { delay = 650, editable = true, load, onState, onValue, savable, save, snapshot } = options;
    this.snapshot = snapshot;
    this.value = cloneDocumentValue(snapshot.value);
    this.editable = editable;
    this.delay = delay;
    this.#load = load;
    this.#save = save;
    this.#savable = savable ?? ((value) => value);
    this.#onValue = onValue;
    this.#onState = onState;
  }

  /** Whether there are changes that the server doesn't have */
  get dirty(): boolean {
    if (!this.editable) return false;
    return !!this.pending || this.snapshot.legacy || !sameDocumentValue(this.value, this.snapshot.value);
  }

  /** Adopts an edit of the user. */
  change(value: DocumentValue): void {
    if (!this.editable || this.closed) return;
    this.value = cloneDocumentValue(value);
    this.#onState(this.dirty ? "pending" : "saved");
    clearTimeout(this.timer);
    this.timer = setTimeout(() => void this.flush(), this.delay);
  }

  /** Saves now. Resolves with true if the server has everything. */
  flush(): Promise<boolean> {
    if (this.closed) return Promise.resolve(true);
    if (this.blocked) return Promise.resolve(false);
    clearTimeout(this.timer);
    if (this.running) return this.running;
    let start = () => {};
    const running = new Promise<boolean>((resolve, reject) => {
      start = () => void this.#drain().then(resolve, reject);
    });
    // Set before starting, because a listener for "saving" may request another save.
    this.running = running;
    start();
    return running;
  }

  /** Saves, then loads others' changes. */
  refresh(): Promise<boolean> {
    if (this.closed) return Promise.resolve(true);
    this.needsRefresh = true;
    return this.flush();
  }

  /**
   * Call this when the document is stored under another key. The server refuses saves prepared for the old key, unless it
   * already has them. Then their text is merged with the current document and saved again.
   */
  async rebase(): Promise<boolean> {
    this.#needsRebase = true;
    await this.running;
    return this.flush();
  }

  /** Discards unsaved changes and loads the document from the server. */
  async reload(): Promise<void> {
    await this.running;
    if (this.closed) return;
    const loaded = await this.#load();
    if (!this.closed) this.#reset(loaded);
  }

  /** Discards unsaved changes and restores the last known state. */
  discard(): void {
    if (this.closed) return;
    forgetPosts(this.snapshot);
    this.#reset(this.snapshot);
  }

  /** Ends the queue. Nothing is saved or reported any more. */
  destroy(): void {
    forgetPosts(this.snapshot);
    forgetPosts(this.pending?.before);
    clearTimeout(this.timer);
    this.closed = true;
    this.running = undefined;
    this.editable = false;
    this.needsRefresh = false;
    this.#needsRebase = false;
    this.pending = undefined;
    this.snapshot = NOTHING;
    this.value = NOTHING.value;
    this.#onValue = () => {};
    this.#onState = () => {};
    this.#load = this.#save = () => Promise.reject(new Error("This document is closed."));
  }

  #reset(snapshot: DocumentSnapshot): void {
    clearTimeout(this.timer);
    this.blocked = false;
    this.#needsRebase = false;
    this.pending = undefined;
    this.snapshot = snapshot;
    this.value = cloneDocumentValue(snapshot.value);
    this.#onValue(cloneDocumentValue(this.value));
    this.#onState("saved");
  }

  /** Adopts the server's new state, and applies the changes made here since `base` to it. */
  #take(snapshot: DocumentSnapshot, base: DocumentValue): void {
    this.value = mergeDocumentValues(base, this.value, snapshot.value);
    this.snapshot = snapshot;
    this.#onValue(cloneDocumentValue(this.value));
  }

  async #drain(): Promise<boolean> {
    let isStuck = false;
    try {
      while ((this.dirty && !isStuck) || this.needsRefresh || this.#needsRebase) {
        // A save that was sent may have reached the server, so it is repeated first.
        if (this.#needsRebase && !this.pending?.before.pendingSave) await this.#rebasePass();
        else if (this.dirty && !isStuck) isStuck = !(await this.#savePass());
        else await this.#refreshPass();
        if (this.closed) return false;
      }
      this.running = undefined;
      this.#onState(this.dirty ? "pending" : "saved");
      return !this.dirty;
    } catch (error) {
      this.running = undefined;
      if (this.closed) return false;
      if (isAccessLost(error)) this.blocked = true;
      this.#onState(this.dirty ? "failed" : "stale", error);
      return false;
    }
  }

  /** Returns whether there was anything that can be saved now. */
  async #savePass(): Promise<boolean> {
    this.#onState("saving");
    if (!this.pending) {
      const { snapshot } = this;
      const savable = this.#savable(this.value, snapshot);
      // When the page is about to close, the last save must be sent synchronously.
      const sent = cloneDocumentValue(savable instanceof Promise ? await savable : savable);
      // The changes were discarded in the meantime.
      if (this.closed || this.snapshot !== snapshot) return true;
      if (!snapshot.legacy && sameDocumentValue(sent, snapshot.value)) return false;
      this.pending = { sent, before: snapshot, patch: diffDocumentRows(snapshot, sent) };
    }
    const { before, patch, sent } = this.pending;
    try {
      const saved = await this.#save(before, patch);
      if (this.closed) return true;
      this.pending = undefined;
      this.#take(saved, sent);
    } catch (error) {
      if (this.closed) return true;
      const isForOldKey = this.#needsRebase && codeOf(error) === ENCRYPTION_CHANGED;
      if (isSaveOutdated(error) || isForOldKey) this.pending = undefined;
      if (codeOf(error) === documentCodes.conflict) this.#needsRebase = true;
      if (this.pending || !this.#needsRebase) throw error;
    }
    return true;
  }

  async #rebasePass(): Promise<void> {
    const loaded = await this.#load();
    if (this.closed) return;
    const { snapshot } = this;
    forgetPosts(snapshot);
    this.pending = undefined;
    this.#needsRebase = false;
    this.#take(loaded, snapshot.value);
  }

  async #refreshPass(): Promise<void> {
    this.needsRefresh = false;
    const { snapshot } = this;
    try {
      const loaded = await this.#load(snapshot);
      if (!this.closed) this.#take(loaded, snapshot.value);
    } catch (error) {
      this.needsRefresh = !this.closed;
      throw error;
    }
  }
}
