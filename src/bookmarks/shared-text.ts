/**
 * A text that several people write at the same time, as one window knows it. The server takes a save only where nobody has written since
 * the event that the window knew, and each save only once, however often it comes. So there is never more than one under way, and it
 * goes out again as it was until it has its answer; the words of others wait for that. Then everybody knows for certain from which text
 * they have gone on, and both are joined from there.
 */
import { mergeTextVersions } from "../../shared/language/index.ts";

/** All that a window has to remember of it. */
export interface Writing {
  /** What the server had after its event `known`. */
  base: string;
  known: number;
  /** What stands here. */
  text: string;
  /** The save that has no answer yet. */
  sent?: { id: string; text: string };
}

/** An event of the log, with the text that it has brought, if any. */
export interface Heard {
  seq: number;
  text?: string | undefined;
}

export type Join = typeof mergeTextVersions;

export class SharedText implements Writing {
  base: string;
  known: number;
  text: string;
  sent?: Writing["sent"];
  readonly #join: Join;
  #news: Heard[] = [];

  constructor({ base, known, sent, text }: Writing, join: Join = mergeTextVersions) {
    this.base = base;
    this.known = known;
    this.text = text;
    if (sent) this.sent = sent;
    this.#join = join;
  }

  get isSaved(): boolean {
    return !this.sent && this.text === this.base;
  }

  /** Events come in their order. */
  hear(events: readonly Heard[]): void {
    this.#news.push(...events);
  }

  /** Takes the words of others in, unless a save waits for its answer. Answers where `places` in the text are now. */
  catchUp(places: number[] = []): number[] {
    if (this.sent) return places;
    let moved = places;
    for (const { seq, text } of this.#news.splice(0)) {
      if (seq <= this.known) continue;
      this.known = seq;
      if (text === undefined) continue;
      ({ places: moved, text: this.text } = this.#join(this.base, this.text, text, moved));
      this.base = text;
    }
    return moved;
  }

  /** The save that has to go out now: the one without an answer, or a new one. */
  send(): NonNullable<Writing["sent"]> {
    this.sent ??= { id: crypto.randomUUID(), text: this.text };
    return this.sent;
  }

  /** The server has taken the save. `seq` is the number of its event, if that is still to come. */
  taken(seq = 0): void {
    this.base = this.sent!.text;
    this.known = Math.max(this.known, seq);
    delete this.sent;
  }

  /** The server hasn't taken it, and never will. */
  refused(): void {
    delete this.sent;
  }
}
