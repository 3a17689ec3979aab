/**
 * A button that takes the next keys as a shortcut: of the whole system, on the first start and in the settings, or of one form.
 * It knows when a recording begins and ends; what the keys mean, and what people read, is its owner's.
 */

export interface ShortcutRecorderOptions {
  /** Called before the recording begins. With false there is none, and it has said why. */
  begin?(): Promise<boolean>;
  /** Called whenever a recording begins or ends. */
  show(isRecording: boolean): void;
  /** Gets the keys of a press. It ends the recording when they make a shortcut, or says what is wrong with them. */
  take(event: KeyboardEvent): unknown;
  /** Nobody has pressed a shortcut: the one before holds again. */
  cancel?(): void;
}

export class ShortcutRecorder {
  #isRecording = false;
  readonly #button: HTMLElement;
  readonly #options: ShortcutRecorderOptions;

  /** Without a signal the recorder lives as long as its page. */
  constructor(button: HTMLElement, options: ShortcutRecorderOptions, signal?: AbortSignal) {
    this.#button = button;
    this.#options = options;
    const leave = (target: EventTarget | null) => {
      if (!button.contains(target as Node | null)) this.cancel();
    };
    const listening = signal ? { signal } : {};
    button.addEventListener("click", () => void this.#start(), listening);
    button.addEventListener("focusout", ({ relatedTarget }) => leave(relatedTarget), listening);
    document.addEventListener("pointerdown", ({ target }) => leave(target), listening);
    // Ahead of every other use that the page has for a key.
    window.addEventListener("keydown", (event) => this.#press(event), { ...listening, capture: true });
    signal?.addEventListener("abort", () => this.cancel());
  }

  get isRecording(): boolean {
    return this.#isRecording;
  }

  /** Ends a recording: a shortcut is there. */
  end(): void {
    if (!this.#isRecording) return;
    this.#isRecording = false;
    this.#options.show(false);
  }

  /** Ends a recording without a shortcut. */
  cancel(): void {
    if (!this.#isRecording) return;
    this.end();
    this.#options.cancel?.();
  }

  async #start(): Promise<void> {
    const { begin, cancel } = this.#options;
    if (this.#isRecording || (await begin?.()) === false || this.#isRecording) return;
    if (!this.#button.isConnected) {
      cancel?.();
      return;
    }
    this.#isRecording = true;
    this.#options.show(true);
    this.#button.focus();
  }

  #press(event: KeyboardEvent): void {
    if (!this.#isRecording) return;
    const { altKey, ctrlKey, key, metaKey, shiftKey } = event;
    const isHeld = altKey || ctrlKey || metaKey;
    // It moves on, and so ends the recording: taken for a shortcut, people would miss it in every program.
    if (key === "Tab" && !isHeld) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    // The key that pressed the button may still be down.
    if (event.repeat) return;
    // Every other key is taken: without this one, nobody could leave by keyboard with the old shortcut.
    if (key === "Escape" && !isHeld && !shiftKey) this.cancel();
    else this.#options.take(event);
  }
}
