/**
 * Runs one animation at a time, followed by a callback: when it ends, immediately if it is finished early, or not at
 * all if it is canceled.
 */

/** If an animation's end event is missing, it counts as ended this many milliseconds after its duration. */
const GRACE = 120;

export interface Movement {
  /** In milliseconds */
  time: number;
  /** The animations whose events mark the end. By default, it ends after its duration. */
  animations?: readonly (readonly [element: Element, name: string])[];
  done(): void;
}

export class Motion {
  #running: { done(): void; ended: AbortController } | undefined;

  get isRunning(): boolean {
    return this.#running !== undefined;
  }

  /** Starts an animation and cancels the previous one. */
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

  /** Ends the animation now and calls its callback. */
  finish(): void {
    const running = this.#running;
    this.cancel();
    running?.done();
  }

  /** Ends the animation without calling its callback. */
  cancel(): void {
    this.#running?.ended.abort();
    this.#running = undefined;
  }
}
