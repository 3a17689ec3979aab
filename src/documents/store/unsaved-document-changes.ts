/**
 * Changes to documents that the account couldn't accept yet: its key was being changed, the user was signed out, or the
 * server wasn't reachable. They are kept on the device until they are saved, because the page may close earlier.
 */
import { locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { ENCRYPTION_CHANGED } from "../../../shared/protocol/index.ts";
import { reportError } from "../../core/error-reports/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { ProcedureError } from "../../server/requests/index.ts";
import {
  account,
  lockUnsavedTexts,
  readUnsavedTexts,
  registerUnsaved,
  removeUnsavedText,
  retrySavesLater,
  storeUnsavedText,
  unsavedTextKey,
  withTextLock,
} from "../../server/state/index.ts";
import {
  applySectionChanges,
  DocumentAutosave,
  type DocumentPost,
  type DocumentSnapshot,
  type DocumentValue,
  describeLastingChanges,
  isSaveOutdated,
  type SectionChanges,
} from "../model/index.ts";
import { captureDocumentContext, type DocumentContext } from "./document-context.ts";
import { loadTextDocument, saveTextDocument } from "./document-store.ts";

interface StoredChanges {
  stackId: number;
  /** Since the last save with an answer */
  changes: SectionChanges;
  /** A save without an answer, and the changes since then */
  sent?: { post: DocumentPost; changes: SectionChanges };
}

/** What has to be kept of a document, as text */
function describeUnsaved(stackId: number, { pending, snapshot }: DocumentAutosave, value: DocumentValue): string {
  const post = pending?.before.pendingSave;
  const kept: StoredChanges = {
    stackId,
    changes: describeLastingChanges(snapshot.value, value),
    ...(pending && post && { sent: { post, changes: describeLastingChanges(pending.sent, value) } }),
  };
  return JSON.stringify(kept);
}

/**
 * The kept changes of one open document. No other window saves them until it closes, or they would be applied twice.
 * They are stored as one entry until everything is saved; then the next one gets another key, because removing the entry
 * takes a moment.
 */
export class UnsavedDocumentChanges {
  readonly #stackId: number;
  readonly #name = crypto.randomUUID();
  readonly #keys = new Set<string>();
  #key: string | undefined;
  #value: DocumentValue | undefined;
  #post: DocumentPost | undefined;

  constructor(stackId: number, ended: AbortSignal) {
    this.#stackId = stackId;
    lockUnsavedTexts(this.#name, ended);
  }

  /** Whether there are changes on the device. They have to be updated with every save. */
  get isUsed(): boolean {
    return this.#keys.size > 0;
  }

  /** Whether this value was stored last, with the save that is waiting for its answer. */
  holds(value: DocumentValue | null, post = this.#post): boolean {
    return value !== null && value === this.#value && post === this.#post;
  }

  async keep(queue: DocumentAutosave, value: DocumentValue, options: { isSealed: boolean }): Promise<void> {
    this.#value = value;
    this.#post = queue.pending?.before.pendingSave;
    const kept = describeUnsaved(this.#stackId, queue, value);
    this.#key ??= unsavedTextKey("document", `${this.#stackId}_${crypto.randomUUID()}_${this.#name}`);
    const key = this.#key;
    const earlier = [...this.#keys].filter((each) => each !== key);
    this.#keys.add(key);
    const isStored = await storeUnsavedText(key, kept, options);
    if (isStored) this.#discard(earlier);
    else if (this.#value === value) this.#value = this.#key = undefined;
  }

  /**
   * Returns the changes that earlier pages have left of this document. They stay on the device until the server has
   * them. `hasArrived` is called for a save that got no answer.
   */
  async readEarlierChanges(hasArrived: (save: DocumentPost) => Promise<boolean>): Promise<SectionChanges[]> {
    const left = (await readUnsavedTexts("document"))
      .map(({ key, text }) => ({ key, ...(JSON.parse(text) as StoredChanges) }))
      .filter(({ key, stackId }) => stackId === this.#stackId && !this.#keys.has(key));
    const taken: SectionChanges[] = [];
    for (const { changes, key, sent } of left) {
      await withTextLock(key, async () => {
        this.#keys.add(key);
        taken.push(sent && (await hasArrived(sent.post)) ? sent.changes : changes);
      });
    }
    return taken;
  }

  /** Called when the server has everything. */
  forget(): void {
    this.#value = this.#key = undefined;
    this.#discard([...this.#keys]);
  }

  #discard(keys: readonly string[]): void {
    for (const key of keys) if (this.#keys.delete(key)) void removeUnsavedText(key);
  }
}

/**
 * Saves the changes that earlier pages of the open account have left. If they can't be saved yet, they stay on the
 * device.
 */
export async function restoreUnsavedDocumentChanges(): Promise<void> {
  for (const { key } of await readUnsavedTexts("document")) await withTextLock(key, () => restoreChanges(key));
}

async function restoreChanges(key: string): Promise<void> {
  // Another window may have done this by now.
  const kept = (await readUnsavedTexts("document")).find((each) => each.key === key);
  if (!kept) return;
  const unsaved = JSON.parse(kept.text) as StoredChanges;
  const stack = locateStackItem(account.stack, unsaved.stackId)?.item;
  try {
    // If the document was deleted, its changes are no longer needed.
    if (stack && !(await saveChanges(key, stack, unsaved))) return;
    await removeUnsavedText(key);
    // If the document is open, it doesn't know about this save, because the page has sent it itself.
    const detail = { stackId: unsaved.stackId };
    window.dispatchEvent(new CustomEvent("dovenix-text-document-change", { detail }));
  } catch (error) {
    if (isUnreached(error)) retryLater(key);
    else if (codeOf(error) !== REQUEST_CANCELED) reportError(error);
  }
}

function isUnreached(error: unknown): boolean {
  return error instanceof ProcedureError && !error.isFinal;
}

/** The user would miss the text if it only came back with the next page. */
function retryLater(key: string): void {
  const isOver = new AbortController();
  const save = async () => {
    isOver.abort();
    await withTextLock(key, () => restoreChanges(key));
  };
  registerUnsaved({ count: () => 1, kept: () => 1, save, drop: () => isOver.abort() }, isOver.signal);
  retrySavesLater();
}

/**
 * Repeats a save of an earlier page that got no answer, because only the server knows whether it has arrived. Resolves
 * with undefined if it hasn't, and can't be saved any more.
 */
export async function repeatSave(
  stack: StackRecord,
  snapshot: DocumentSnapshot,
  post: DocumentPost,
  context: DocumentContext,
): Promise<DocumentSnapshot | undefined> {
  try {
    return await saveTextDocument(stack, { ...snapshot, pendingSave: post }, { sections: [] }, context);
  } catch (error) {
    if (isSaveOutdated(error) || codeOf(error) === ENCRYPTION_CHANGED) return undefined;
    throw error;
  }
}

async function saveChanges(key: string, stack: StackRecord, { changes, sent }: StoredChanges): Promise<boolean> {
  const context = captureDocumentContext();
  let snapshot = await loadTextDocument(stack, context);
  // Others may be writing in this document, so the server would refuse a save without locks. The changes wait until the
  // document is opened.
  if (snapshot.collaboration) return false;
  let missing = changes;
  if (sent) {
    const repeated = await repeatSave(stack, snapshot, sent.post, context);
    // Others may have changed the same text since.
    if (repeated) [snapshot, missing] = [repeated, sent.changes];
  }
  let failure: unknown;
  // This page may also end before it has the answer.
  const keep = () =>
    void storeUnsavedText(key, describeUnsaved(stack.stack_id, queue, queue.value), { isSealed: true });
  const queue: DocumentAutosave = new DocumentAutosave({
    snapshot,
    load: (base) => loadTextDocument(stack, context, base),
    save: (base, patch) => saveTextDocument(stack, base, patch, context, undefined, keep),
    onValue() {},
    onState: (_state, error) => {
      failure = error;
    },
  });
  queue.change(applySectionChanges(snapshot.value, missing, "after", "merge"));
  const isSaved = await queue.flush();
  queue.destroy();
  if (isUnreached(failure)) throw failure;
  return isSaved;
}
