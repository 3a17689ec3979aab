/** One movement at a time, and what follows it: by itself, at once where somebody can't wait, or not at all. */

/** A movement whose animation doesn't tell of its end is over so many milliseconds after its time. */
const GRACE = 120;

export interface Movement {
  /** In milliseconds. */
  time: number;
  /** The animations that tell of its end. Without any it ends with its time. */
  animations?: readonly (readonly [element: Element, name: string])[];
  done(): void;
}

export class Motion {
  #running: { done(): void; ended: AbortController } | undefined;

  get isRunning(): boolean {
    return this.#running !== undefined;
  }

  /** Begins a movement in place of the one before, which is given up. */
  start({ animations = [], done, time }: Movement): void {
    this.cancel();
    const ended = new AbortController();
    const { signal } = ended;
    this.#running = { done, ended };

    const outstanding = new Set(animations);
    const follow = ({ animationName, target }: AnimationEvent) => {
      for (const animation of outstanding) {
        if (animation[0] === target && animation[1] === animationName) outstanding.delete(animation);
      }
      if (!outstanding.size) this.finish();
    };
    for (const [element] of animations) {
      for (const type of ["animationend", "animationcancel"] as const) {
        element.addEventListener(type, follow as EventListener, { signal });
      }
    }
    const timer = setTimeout(() => this.finish(), animations.length ? time + GRACE : time);
    signal.addEventListener("abort", () => clearTimeout(timer));
  }

  /** Ends the movement now, and does what follows it. */
  finish(): void {
    const running = this.#running;
    this.cancel();
    running?.done();
  }

  /** Ends the movement; nothing follows. */
  cancel(): void {
    this.#running?.ended.abort();
    this.#running = undefined;
  }
}
