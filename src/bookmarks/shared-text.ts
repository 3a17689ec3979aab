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
 */
import { mergeTextVersions } from "../../shared/language/index.ts";

/** Everything that has to be stored to continue in another window */
export interface TextState {
  /** The server's text after the event `known` */
  base: string;
  /** The number of the last event that has been merged */
  known: number;
  /** The text in this window, with edits that aren't saved yet */
  text: string;
  /** The save under way: the server may or may not have applied it. */
  sent?: { id: string; text: string };
}

/** An event of the account's log, with the new text if the event has changed it */
export interface TextUpdate {
  seq: number;
  text?: string | undefined;
}

export type MergeTexts = typeof mergeTextVersions;

export class SharedText implements TextState {
  base: string;
  known: number;
  text: string;
  sent?: TextState["sent"];
  readonly #mergeTexts: MergeTexts;
  /** Events that haven't been merged yet */
  #received: TextUpdate[] = [];

  constructor({ base, known, sent, text }: TextState, mergeTexts: MergeTexts = mergeTextVersions) {
    this.base = base;
    this.known = known;
    this.text = text;
    if (sent) this.sent = sent;
    this.#mergeTexts = mergeTexts;
  }

  get isSaved(): boolean {
    return !this.sent && this.text === this.base;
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
    if (this.sent) return positions;
    let moved = positions;
    for (const { seq, text } of this.#received.splice(0)) {
      if (seq <= this.known) continue;
      this.known = seq;
      if (text === undefined) continue;
      ({ positions: moved, text: this.text } = this.#mergeTexts(this.base, this.text, text, moved));
      this.base = text;
    }
    return moved;
  }

  /** Returns the save to send now: the one that has no answer yet, or a new one. */
  send(): NonNullable<TextState["sent"]> {
    this.sent ??= { id: crypto.randomUUID(), text: this.text };
    return this.sent;
  }

  /** The server has applied the save. `seq` is the number of its event if that hasn't been received yet. */
  acknowledge(seq = 0): void {
    this.base = this.sent!.text;
    this.known = Math.max(this.known, seq);
    delete this.sent;
  }

  /** The server hasn't applied the save, and never will. */
  reject(): void {
    delete this.sent;
  }
}
