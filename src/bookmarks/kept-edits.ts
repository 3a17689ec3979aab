/**
 * Edits that lie on this device until the server has them: a page may be killed, or go while the account takes nothing. Each window has
 * a place of its own for each text, which the others leave alone for as long as somebody there cares for it.
 */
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
import type { Writing } from "./shared-text.ts";

export interface UnsavedEdit extends Writing {
  stackId: number;
  name: EditableField;
}

/** Where the edits of one text lie, if they do. */
export class EditPlace {
  readonly #textKey: string;
  readonly #until: AbortSignal;
  #key: string | undefined;
  /** What lies there. */
  text: string | undefined;

  /** `textKey` names the text. Until the signal, nobody else takes up what lies there. `left` lies there from before. */
  constructor(textKey: string, until: AbortSignal, left?: { key: string; writing: Writing }) {
    this.#textKey = textKey;
    this.#until = until;
    this.#key = left?.key;
    this.text = left?.writing.text;
  }

  async keep(edit: UnsavedEdit): Promise<void> {
    // Nobody takes them up in a public collection.
    if (isPublicPage() || this.#until.aborted) return;
    if (!this.#key) {
      const name = crypto.randomUUID();
      this.#key = `${this.#textKey}_${name}`;
      lockUnsavedTexts(name, this.#until);
    }
    const { text } = edit;
    this.text = text;
    const isThere = await storeUnsavedText(this.#key, JSON.stringify(edit), { isSealed: true });
    // The device may be full: the page has to wait for the words then.
    if (!isThere && this.text === text) this.text = undefined;
  }

  empty(): void {
    if (this.#key) void removeUnsavedText(this.#key);
    this.#key = this.text = undefined;
  }
}

/**
 * Hands over the edits that pages have left which are gone, with their keys. Other windows leave each of them alone until `takeUp` has
 * resolved.
 */
export async function eachEditLeft(
  takeUp: (edit: UnsavedEdit | OldEdit, key: string) => Promise<unknown>,
): Promise<void> {
  const hand = async (key: string) => {
    // Another window may have taken care of it by now.
    const kept = (await readUnsavedTexts("edit")).find((each) => each.key === key);
    if (kept) await takeUp(JSON.parse(kept.text), key);
  };
  await Promise.all((await readUnsavedTexts("edit")).map(({ key }) => withTextLock(key, () => hand(key))));
}

/** What an earlier version has left. `had` is what the server may have from before, if it was noted. */
interface OldEdit extends Pick<UnsavedEdit, "stackId" | "name"> {
  value: string;
  had?: string[];
}

/** Tells what was written. The field shows what the item has by now. */
export function writingOf(edit: UnsavedEdit | OldEdit, { hasRoom, shown: now }: ItemField): Writing {
  if (!("value" in edit)) return edit;
  const { had, value } = edit;
  // What was typed counts where nobody has noted more, as it did there.
  const isLatest = !had || had.includes(now);
  const base = isLatest ? now : had[0]!;
  return { base, known: -1, text: isLatest || hasRoom ? value : base };
}
