/**
 * Changes to documents that the account couldn't accept yet: its key was being changed, the user was signed out, or the
 * server wasn't reachable. They are kept on the device until they are saved, because the page may close earlier.
 */
import { locateStackItem } from "../../../shared/bookmarks/index.ts";
import { reportError } from "../../core/error-reports/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import {
  account,
  lockUnsavedTexts,
  readUnsavedTexts,
  removeUnsavedText,
  storeUnsavedText,
  unsavedTextKey,
  withTextLock,
} from "../../server/state/index.ts";
import {
  applySectionChanges,
  DocumentAutosave,
  type DocumentValue,
  describeSectionChanges,
  type SectionChanges,
} from "../model/index.ts";
import { captureDocumentContext } from "./document-context.ts";
import { loadTextDocument, saveTextDocument } from "./document-store.ts";

interface StoredChanges {
  stackId: number;
  /** Since the last save */
  changes: SectionChanges;
}

/**
 * The kept changes of one open document. No other window saves them until it closes, or they would be applied twice.
 * Every version is stored under a new key; the earlier one is removed afterwards.
 */
export class UnsavedDocumentChanges {
  readonly #stackId: number;
  readonly #name = crypto.randomUUID();
  readonly #keys = new Set<string>();
  #value: DocumentValue | undefined;

  constructor(stackId: number, ended: AbortSignal) {
    this.#stackId = stackId;
    lockUnsavedTexts(this.#name, ended);
  }

  /** Whether this is the value that was stored last. */
  holds(value: DocumentValue | null): boolean {
    return value !== null && value === this.#value;
  }

  async keep(saved: DocumentValue, value: DocumentValue): Promise<void> {
    this.#value = value;
    const kept: StoredChanges = { stackId: this.#stackId, changes: describeSectionChanges(saved, value) };
    const earlier = [...this.#keys];
    const key = unsavedTextKey("document", `${this.#stackId}_${crypto.randomUUID()}_${this.#name}`);
    this.#keys.add(key);
    const isStored = await storeUnsavedText(key, JSON.stringify(kept), { isSealed: true });
    if (isStored) this.#discard(earlier);
    else if (this.#value === value) this.#value = undefined;
  }

  /**
   * Returns the changes that earlier pages have left of this document. They stay on the device until the server has
   * them.
   */
  async readEarlierChanges(): Promise<SectionChanges[]> {
    const left = (await readUnsavedTexts("document"))
      .map(({ key, text }) => ({ key, ...(JSON.parse(text) as StoredChanges) }))
      .filter(({ key, stackId }) => stackId === this.#stackId && !this.#keys.has(key));
    const taken: SectionChanges[] = [];
    for (const { changes, key } of left) {
      await withTextLock(key, () => {
        this.#keys.add(key);
        taken.push(changes);
      });
    }
    return taken;
  }

  /** Called when the server has everything. */
  forget(): void {
    this.#value = undefined;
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
  const { changes, stackId } = JSON.parse(kept.text) as StoredChanges;
  const stack = locateStackItem(account.stack, stackId)?.item;
  try {
    // If the document was deleted, its changes are no longer needed.
    if (!stack || (await saveChanges(stack, changes))) await removeUnsavedText(key);
  } catch (error) {
    if (codeOf(error) !== REQUEST_CANCELED) reportError(error);
  }
}

async function saveChanges(stack: Parameters<typeof loadTextDocument>[0], changes: SectionChanges): Promise<boolean> {
  const context = captureDocumentContext();
  const snapshot = await loadTextDocument(stack, context);
  // Others may be writing in this document, so the server would refuse a save without locks. The changes wait until the
  // document is opened.
  if (snapshot.collaboration) return false;
  const queue = new DocumentAutosave({
    snapshot,
    load: (base) => loadTextDocument(stack, context, base),
    save: (base, patch) => saveTextDocument(stack, base, patch, context),
    onValue() {},
    onState() {},
  });
  queue.change(applySectionChanges(snapshot.value, changes, "after", "merge"));
  const isSaved = await queue.flush();
  queue.destroy();
  return isSaved;
}
