/**
 * A button that records the next key press as a shortcut, either for the whole system or for a single form. It manages
 * the start and end of a recording; its owner interprets the keys and shows the texts.
 */

export interface ShortcutRecorderOptions {
  /** Called before a recording starts. Returns false to prevent it, after showing the reason. */
  begin?(): Promise<boolean>;
  /** Called whenever a recording starts or ends. */
  show(isRecording: boolean): void;
  /** Receives each key press. Ends the recording if it is a valid shortcut, otherwise shows what is wrong with it. */
  take(event: KeyboardEvent): unknown;
  /** The recording was canceled, so the previous shortcut applies again. */
  cancel?(): void;
}

export class ShortcutRecorder {
  #isRecording = false;
  readonly #button: HTMLElement;
  readonly #options: ShortcutRecorderOptions;

  /** Without a signal, the recorder lives as long as its page. */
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
    // Capturing, so that the page doesn't use the key for anything else
    window.addEventListener("keydown", (event) => this.#press(event), { ...listening, capture: true });
    signal?.addEventListener("abort", () => this.cancel());
  }

  get isRecording(): boolean {
    return this.#isRecording;
  }

  /** Ends a recording after a shortcut was accepted. */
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
    // Tab moves the focus, which ends the recording. As a global shortcut, it would stop working in all other programs.
    if (key === "Tab" && !isHeld) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    // The key that pressed the button may still be held down.
    if (event.repeat) return;
    // All other keys are recorded. Escape allows leaving with the keyboard and keeping the old shortcut.
    if (key === "Escape" && !isHeld && !shiftKey) this.cancel();
    else this.#options.take(event);
  }
}
