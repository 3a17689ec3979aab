/**
 * A press of the pointer, from pressing the button until the click has been handled. Changes that would move elements
 * under the pointer wait, because a button that moves in between is never clicked.
 */

/** In milliseconds. On touch screens, the click follows some time after the finger was lifted. */
const CLICK_DELAY = { mouse: 0, touch: 400 };

export class Press {
  #running: AbortController | undefined;
  #waiting: (() => void)[] = [];

  get isRunning(): boolean {
    return this.#running !== undefined;
  }

  /** Call this when a pointer was pressed. */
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
    // On macOS and Linux, the release of the right button goes to the menu that it has opened.
    window.addEventListener("contextmenu", () => this.end(), listen);
    // If another window has the focus by then, it may receive the release.
    window.addEventListener("blur", ({ target }) => target === window && this.end(), listen);
    // All listeners have handled the click when the next task starts.
    window.addEventListener("click", () => endAfter(0), listen);
    signal.addEventListener("abort", () => clearTimeout(timer));
  }

  /** Calls back when the press has ended; immediately if there is none. */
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
