/**
 * A press of the pointer, from the moment it goes down until its click has been followed. What would move under the pointer
 * meanwhile waits: a button that moves away between down and up is never clicked.
 */

/** In milliseconds. The click of a finger comes some time after the finger has gone. */
const CLICK_DELAY = { mouse: 0, touch: 400 };

export class Press {
  #running: AbortController | undefined;
  #waiting: (() => void)[] = [];

  get isRunning(): boolean {
    return this.#running !== undefined;
  }

  /** A pointer goes down. */
  follow({ pointerId, pointerType }: PointerEvent): void {
    this.end();
    const running = new AbortController();
    const { signal } = running;
    this.#running = running;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const endAfter = (delay: number) => {
      clearTimeout(timer);
      timer = setTimeout(() => this.end(), delay);
    };
    const listen = { capture: true, signal };
    const isSame = (event: PointerEvent) => event.pointerId === pointerId;
    const release = pointerType === "touch" ? CLICK_DELAY.touch : CLICK_DELAY.mouse;
    window.addEventListener("pointerup", (event) => isSame(event) && endAfter(release), listen);
    window.addEventListener("pointercancel", (event) => isSame(event) && this.end(), listen);
    // Everybody who follows the click has done so when the next task begins.
    window.addEventListener("click", () => endAfter(0), listen);
    signal.addEventListener("abort", () => clearTimeout(timer));
  }

  /** Acts when the press is over; at once without one. */
  whenOver(act: () => void): void {
    if (this.isRunning) this.#waiting.push(act);
    else act();
  }

  end(): void {
    this.#running?.abort();
    this.#running = undefined;
    const waiting = this.#waiting;
    this.#waiting = [];
    for (const act of waiting) act();
  }
}
