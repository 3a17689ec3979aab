/**
 * A text that several people can edit at the same time, as one window sees it. `TextSaver` connects it to a field and
 * the server.
 *
 * The window remembers the server's text that its own edits started from, the base. If others have edited the text
 * since, both versions are merged relative to the base. So the base must be certain, even if answers get lost:
 *
 * - The server accepts a save only if the text hasn't been edited since the last event that this window has merged.
 *   Otherwise the window merges the newer text first, and then saves the result.
 * - Only one save is under way at a time. Until its answer arrives, it's repeated unchanged under the same ID, and the
 *   server applies it only once.
 * - Until then, others' edits wait, too: only the answer tells whether they came before or after the save.
 * - After a crash, the device may have an older text than the server. So each text is stored with the ID of the next
 *   save, and restored by sending that save: if the server already knows the ID, its own text is newer.
 */
import { mergeTextVersions } from "../../shared/language/index.ts";

export interface TextSave {
  /** The server applies a save only once, even if it's sent again with the same ID. */
  id: string;
  text: string;
}

/** Everything that has to be stored to continue in another window */
export interface TextState {
  /** The server's text after the event `known` */
  base: string;
  /** The number of the last event that has been merged */
  known: number;
  /** The text in this window, with edits that aren't saved yet */
  text: string;
  /** Saves that the server may or may not have applied, in their order */
  saves?: readonly TextSave[];
  /** The ID of the save after them. An earlier window may have used it for a later text. */
  nextId?: string | undefined;
}

/** An event of the account's log, with the new text if the event has changed it */
export interface TextUpdate {
  seq: number;
  text?: string | undefined;
}

export type MergeTexts = typeof mergeTextVersions;

/** Returns the ID of a window's next save. */
function idAfter(id: string): string {
  const [window, count = 0] = id.split(":");
  return `${window}:${Number(count) + 1}`;
}

export class SharedText implements TextState {
  base: string;
  known: number;
  text: string;
  saves: TextSave[];
  nextId: string = crypto.randomUUID();
  readonly #mergeTexts: MergeTexts;
  /** Events that haven't been merged yet */
  #received: TextUpdate[] = [];

  constructor({ base, known, nextId, saves = [], text }: TextState, mergeTexts: MergeTexts = mergeTextVersions) {
    this.base = base;
    this.known = known;
    this.text = text;
    // If others' edits came first, the earlier window has sent its text again under another ID.
    const ids = nextId ? [nextId, idAfter(nextId)] : [];
    this.saves = [...saves, ...ids.map((id) => ({ id, text }))];
    this.#mergeTexts = mergeTexts;
  }

  get isSaved(): boolean {
    return !this.saves.length && this.text === this.base;
  }

  /** Remembers new events, in their order, for the next `merge`. */
  receive(events: readonly TextUpdate[]): void {
    this.#received.push(...events);
  }

  /**
   * Merges the received events into the text, unless a save is under way. `positions` are positions in the text, such
   * as the caret's; returns where they are now.
   */
  merge(positions: number[] = []): number[] {
    if (this.saves.length) return positions;
    let moved = positions;
    for (const { seq, text } of this.#received.splice(0)) {
      // The event of a repeated save may contain a later text than the save.
      if (seq < this.known) continue;
      this.known = seq;
      if (text === undefined || text === this.base) continue;
      ({ positions: moved, text: this.text } = this.#mergeTexts(this.base, this.text, text, moved));
      this.base = text;
    }
    return moved;
  }

  /** Returns the save to send now: the first one that has no answer yet, or a new one. */
  send(): TextSave {
    if (!this.saves.length) {
      this.saves.push({ id: this.nextId, text: this.text });
      this.nextId = idAfter(this.nextId);
    }
    return this.saves[0]!;
  }

  /** The server has applied the save. `seq` is the number of its event if that hasn't been received yet. */
  acknowledge(seq = 0): void {
    this.base = this.saves.shift()!.text;
    while (this.saves[0]?.text === this.base) this.saves.shift();
    this.known = Math.max(this.known, seq);
  }

  /** The server hasn't applied the save, and never will. */
  reject(): void {
    this.saves.shift();
  }
}
