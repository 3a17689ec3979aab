/**
 * Saves an open document while people write: a moment after the last letter, one save at a time, merged with what others have
 * written. The document's controller makes one for each open document and gives it the ways to load and save.
 */
import { documentCodes } from "../../../shared/protocol/index.ts";
import { codeOf } from "../../core/errors/index.ts";
import { type DocumentSnapshot, diffDocumentRows, type SectionPatch } from "./document-snapshot.ts";
import { cloneDocumentValue, type DocumentValue, sameDocumentValue, sameEntry } from "./document-value.ts";
import { isAccessLost, isSaveOutdated } from "./refusals.ts";
import { mergeDocumentValues } from "./section-changes.ts";

/** "stale": what others have written couldn't be loaded, while nothing here was unsaved. */
export type DocumentSaveState = "pending" | "saving" | "saved" | "failed" | "stale";

/** With a base, loads what has changed since; without, the whole document. */
export type LoadDocument = (base?: DocumentSnapshot) => Promise<DocumentSnapshot>;
/** Called again with the same arguments after a save without an answer. */
export type SaveDocument = (snapshot: DocumentSnapshot, patch: SectionPatch) => Promise<DocumentSnapshot>;

export interface DocumentAutosaveOptions {
  snapshot: DocumentSnapshot;
  load: LoadDocument;
  save: SaveDocument;
  /** The value has changed by a save, a merge or a load. */
  onValue: (value: DocumentValue) => void;
  onState: (state: DocumentSaveState, error?: unknown) => void;
  /** What may be saved of a value now. The rest stays as the server has it, and is tried with the next save. */
  savable?: (value: DocumentValue, snapshot: DocumentSnapshot) => DocumentValue | Promise<DocumentValue>;
  editable?: boolean;
  /** Milliseconds from the last change to the save. */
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

/** What both versions come from, after a save that may have arrived without an answer: then the server has what was sent. */
function knownBase({ before, sent }: PendingSave, remote: DocumentValue): DocumentValue {
  const there = new Map(remote.sections.map((section) => [section.id, section]));
  const arrived = sent.sections.filter((section) => sameEntry(section, there.get(section.id)));
  const ids = new Set(arrived.map(({ id }) => id));
  const sentIds = new Set(sent.sections.map(({ id }) => id));
  // Without those that the save has deleted: they may be back here by now.
  const others = before.value.sections.filter(({ id }) => !ids.has(id) && (sentIds.has(id) || there.has(id)));
  return { title: sent.title === remote.title ? sent.title : before.value.title, sections: [...arrived, ...others] };
}

export class DocumentAutosave {
  /** The server's state as it was last known. */
  snapshot: DocumentSnapshot;
  /** What stands in the document here. */
  value: DocumentValue;
  editable: boolean;
  readonly delay: number;
  closed = false;
  /** The server has refused access: nothing is sent until `reload` or `discard`. */
  blocked = false;
  pending?: PendingSave;
  running?: Promise<boolean>;
  timer?: ReturnType<typeof setTimeout>;
  needsRefresh = false;
  /** The next pass loads the whole document and merges, before anything is saved. */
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

  /** Whether the server lacks something that was written here. */
  get dirty(): boolean {
    if (!this.editable) return false;
    return !!this.pending || this.snapshot.legacy || !sameDocumentValue(this.value, this.snapshot.value);
  }

  /** Takes what somebody has written. */
  change(value: DocumentValue): void {
    if (!this.editable || this.closed) return;
    this.value = cloneDocumentValue(value);
    this.#onState(this.dirty ? "pending" : "saved");
    clearTimeout(this.timer);
    this.timer = setTimeout(() => void this.flush(), this.delay);
  }

  /** Saves now. True once the server has everything. */
  flush(): Promise<boolean> {
    if (this.closed) return Promise.resolve(true);
    if (this.blocked) return Promise.resolve(false);
    clearTimeout(this.timer);
    if (this.running) return this.running;
    let start = () => {};
    const running = new Promise<boolean>((resolve, reject) => {
      start = () => void this.#drain().then(resolve, reject);
    });
    // Set before it starts: who is told "saving" may ask for another save.
    this.running = running;
    start();
    return running;
  }

  /** Saves, then takes in what others have written. */
  refresh(): Promise<boolean> {
    if (this.closed) return Promise.resolve(true);
    this.needsRefresh = true;
    return this.flush();
  }

  /**
   * For a document that is stored under another key by now: what was built for the old one can't be sent any more. Its words stay, are
   * merged with the document as it is now, and are saved.
   */
  async rebase(): Promise<boolean> {
    this.#needsRebase = true;
    await this.running;
    return this.flush();
  }

  /** Gives up what was written here, for the document as the server has it. */
  async reload(): Promise<void> {
    await this.running;
    if (this.closed) return;
    const loaded = await this.#load();
    if (!this.closed) this.#reset(loaded);
  }

  /** Gives up what was written here, for the state that was last known. */
  discard(): void {
    if (this.closed) return;
    forgetPosts(this.snapshot);
    this.#reset(this.snapshot);
  }

  /** Ends the queue: nothing is saved or told any more. */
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

  /** Takes the server's new state; what was written here since `base` lies over it. */
  #take(snapshot: DocumentSnapshot, base: DocumentValue): void {
    this.value = mergeDocumentValues(base, this.value, snapshot.value);
    this.snapshot = snapshot;
    this.#onValue(cloneDocumentValue(this.value));
  }

  async #drain(): Promise<boolean> {
    let isStuck = false;
    try {
      while ((this.dirty && !isStuck) || this.needsRefresh || this.#needsRebase) {
        if (this.#needsRebase) await this.#rebasePass();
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

  /** Answers whether there was something that may be saved now. */
  async #savePass(): Promise<boolean> {
    this.#onState("saving");
    if (!this.pending) {
      const { snapshot } = this;
      const savable = this.#savable(this.value, snapshot);
      // A page that is about to go sends its last save at once.
      const sent = cloneDocumentValue(savable instanceof Promise ? await savable : savable);
      // Somebody has given up what was written, meanwhile.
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
      if (isSaveOutdated(error)) this.pending = undefined;
      if (codeOf(error) !== documentCodes.conflict) throw error;
      this.#needsRebase = true;
    }
    return true;
  }

  async #rebasePass(): Promise<void> {
    const loaded = await this.#load();
    if (this.closed) return;
    const { pending, snapshot } = this;
    forgetPosts(snapshot);
    this.pending = undefined;
    this.#needsRebase = false;
    this.#take(loaded, pending ? knownBase(pending, loaded.value) : snapshot.value);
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
