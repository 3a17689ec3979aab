/**
 * Stores edits on this device until the server has them, because the program may be killed, or the page closed while
 * the account accepts no saves. Each window has its own entry for each text. Other windows restore it only after that
 * window has stopped using it.
 */
import { validateBookmarkField } from "../../shared/bookmarks/index.ts";
import type { EditableField } from "../../shared/protocol/index.ts";
import {
  isPublicPage,
  lockUnsavedTexts,
  readUnsavedTexts,
  removeUnsavedText,
  storeUnsavedText,
  withTextLock,
} from "../server/state/index.ts";
import type { ItemField } from "./item-field.ts";
import type { TextSave, TextState } from "./shared-text.ts";

export interface UnsavedEdit extends TextState {
  stackId: number;
  name: EditableField;
  /** Earlier versions of Dovenix stored at most one save. */
  sent?: TextSave;
}

/** The entry of one text on the device. It's created when the text is first stored. */
export class EditStorage {
  readonly #textKey: string;
  readonly #signal: AbortSignal;
  #key: string | undefined;
  /** The stored text */
  text: string | undefined;

  /**
   * `textKey` identifies the text. Until the signal aborts, other windows don't restore the entry. `stored` is an entry
   * that another page has left.
   */
  constructor(textKey: string, signal: AbortSignal, stored?: { key: string; state: TextState }) {
    this.#textKey = textKey;
    this.#signal = signal;
    this.#key = stored?.key;
    this.text = stored?.state.text;
  }

  async store(edit: UnsavedEdit, options: { isSealed: boolean }): Promise<void> {
    // Public collections never restore edits.
    if (isPublicPage() || this.#signal.aborted) return;
    if (!this.#key) {
      const name = crypto.randomUUID();
      this.#key = `${this.#textKey}_${name}`;
      lockUnsavedTexts(name, this.#signal);
    }
    const { text } = edit;
    this.text = text;
    const isStored = await storeUnsavedText(this.#key, JSON.stringify(edit), options);
    // The device may be full. The page then has to wait for the save before it closes.
    if (!isStored && this.text === text) this.text = undefined;
  }

  clear(): void {
    if (this.#key) void removeUnsavedText(this.#key);
    this.#key = this.text = undefined;
  }
}

/**
 * Calls `restore` for each edit whose window is gone, with the key of its entry. Other windows don't restore the same
 * edit until the returned promise has resolved.
 */
export async function forEachAbandonedEdit(
  restore: (edit: UnsavedEdit | LegacyEdit, key: string) => Promise<unknown>,
): Promise<void> {
  const restoreEntry = async (key: string) => {
    // Another window may have restored and saved it in the meantime.
    const stored = (await readUnsavedTexts("edit")).find((each) => each.key === key);
    if (stored) await restore(JSON.parse(stored.text), key);
  };
  await Promise.all((await readUnsavedTexts("edit")).map(({ key }) => withTextLock(key, () => restoreEntry(key))));
}

/** An edit that an earlier version of Dovenix has stored. `had` lists the texts that the server may have had before. */
interface LegacyEdit extends Pick<UnsavedEdit, "stackId" | "name"> {
  value: string;
  had?: string[];
}

/** Returns the state to continue from. The field shows the item's current text. */
export function toTextState(edit: UnsavedEdit | LegacyEdit, { mergesEdits, shown: now }: ItemField): TextState {
  if (!("value" in edit)) {
    const { name, nextId, saves, sent, text } = edit;
    // A text that is too long was never sent.
    const isTooLong = validateBookmarkField(name, text) !== null;
    return { ...edit, saves: saves ?? (sent ? [sent] : []), nextId: isTooLong ? undefined : nextId };
  }
  const { had, value } = edit;
  // The edit is the latest one unless the server's text has changed since.
  const isLatest = !had || had.includes(now);
  const base = isLatest ? now : had[0]!;
  return { base, known: -1, text: isLatest || mergesEdits ? value : base };
}
