/**
 * What was written in a document while its account took nothing: it was on the way to another key, nobody was signed in any more, or the
 * server was away. The page may go before that is over, so the words lie on the device until they are saved.
 */
import { locateStackItem } from "../../../shared/bookmarks/index.ts";
import { reportError } from "../../core/error-reports/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import {
  account,
  holdKeptTexts,
  keepText,
  keptTextKey,
  keptTexts,
  takeKeptText,
  whenReleased,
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

interface KeptChanges {
  stackId: number;
  /** Since the document was last saved. */
  changes: SectionChanges;
}

/**
 * Those of one open document. Until it ends, no other window saves them: whoever writes on here would find them there twice. Each time
 * they lie in a new place, for the last one is put away later.
 */
export class KeptWords {
  readonly #stackId: number;
  readonly #name = crypto.randomUUID();
  readonly #keys = new Set<string>();
  #value: DocumentValue | undefined;

  constructor(stackId: number, ended: AbortSignal) {
    this.#stackId = stackId;
    holdKeptTexts(this.#name, ended);
  }

  /** Whether nothing was written since this was put away. */
  holds(value: DocumentValue | null): boolean {
    return value !== null && value === this.#value;
  }

  async keep(saved: DocumentValue, value: DocumentValue): Promise<void> {
    this.#value = value;
    const kept: KeptChanges = { stackId: this.#stackId, changes: describeSectionChanges(saved, value) };
    const earlier = [...this.#keys];
    const key = keptTextKey("document", `${this.#stackId}_${crypto.randomUUID()}_${this.#name}`);
    this.#keys.add(key);
    const isThere = await keepText(key, JSON.stringify(kept), { isSealed: true });
    if (isThere) this.#putAway(earlier);
    else if (this.#value === value) this.#value = undefined;
  }

  /** Takes over what earlier pages have left of this document. It stays on the device until the server has it. */
  async takeOver(): Promise<SectionChanges[]> {
    const left = (await keptTexts("document"))
      .map(({ key, text }) => ({ key, ...(JSON.parse(text) as KeptChanges) }))
      .filter(({ key, stackId }) => stackId === this.#stackId && !this.#keys.has(key));
    const taken: SectionChanges[] = [];
    for (const { changes, key } of left) {
      await whenReleased(key, () => {
        this.#keys.add(key);
        taken.push(changes);
      });
    }
    return taken;
  }

  /** The server has them. */
  forget(): void {
    this.#value = undefined;
    this.#putAway([...this.#keys]);
  }

  #putAway(keys: readonly string[]): void {
    for (const key of keys) if (this.#keys.delete(key)) void takeKeptText(key);
  }
}

/** Saves what earlier pages of the open account have left. What can't be saved yet stays where it is. */
export async function takeUpKeptWords(): Promise<void> {
  for (const { key } of await keptTexts("document")) await whenReleased(key, () => takeUp(key));
}

async function takeUp(key: string): Promise<void> {
  // Another window may have done so by now.
  const kept = (await keptTexts("document")).find((each) => each.key === key);
  if (!kept) return;
  const { changes, stackId } = JSON.parse(kept.text) as KeptChanges;
  const stack = locateStackItem(account.stack, stackId)?.item;
  try {
    // Who has deleted the document has deleted these, too.
    if (!stack || (await saveChanges(stack, changes))) await takeKeptText(key);
  } catch (error) {
    if (codeOf(error) !== REQUEST_CANCELED) reportError(error);
  }
}

async function saveChanges(stack: Parameters<typeof loadTextDocument>[0], changes: SectionChanges): Promise<boolean> {
  const context = captureDocumentContext();
  const snapshot = await loadTextDocument(stack, context);
  // Others write there, too: without locks the save would be refused. It waits until somebody opens the document.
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
